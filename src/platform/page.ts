/** What the page around the app needs to be told in a browser. A phone has no page. */

/** For screen readers, which choose their voice by it. */
export function setPageLanguage(_code: string): void {}

/** Of the ring around whatever has the focus of the keyboard. */
export function setFocusColor(_color: string): void {}

/** A box that doesn't show what hangs over its edge, and that nothing scrolls there. */
export const CLIPPED: { overflow: 'hidden' } = { overflow: 'hidden' }
