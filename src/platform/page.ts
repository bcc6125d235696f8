import type { LayoutChangeEvent, ViewStyle } from 'react-native'

/** What the page around the app needs to be told in a browser. A phone has no page. */

/** For screen readers, which choose their voice by it. */
export function setPageLanguage(_code: string): void {}

/** Of the ring around whatever has the focus of the keyboard. */
export function setFocusColor(_color: string): void {}

/** A box that doesn't show what hangs over its edge, and that nothing scrolls there. */
export const CLIPPED: { overflow: 'hidden' } = { overflow: 'hidden' }

/** The phone's headers have a way back of their own where there is one. A browser's has an English name. */
export const HEADERS_GO_BACK: boolean = true

/** To the screen below this one, which the app has forgotten when the page was loaded anew. False: there was none. */
export const backInPage = (): boolean => false

/** For a window, by what is in it: the phone itself takes it down with its screen, and shows it again. */
export function setWindowShown(_content: unknown, _shown: boolean): void {}

/**
 * For what lies around scrolling content whose end is covered up to this height. A browser that goes from control to
 * control brings each into view, and knows of nothing above it.
 */
export const coveredBelow = (_height: number): ViewStyle => ({})

/** As `onLayout` of what comes below a field while somebody types there: the window may end above it. */
export function bringIntoView(_event: LayoutChangeEvent): void {}
