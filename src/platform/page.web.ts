import type { LayoutChangeEvent } from 'react-native'
import './camera' // it asks whether there is one
import './pageHistory'
import './pageKeys'
import './pageMouse'

const root = document.documentElement

export function setPageLanguage(code: string): void {
  root.lang = code
}

export function setFocusColor(color: string): void {
  root.style.setProperty('--focus', color)
}

export const HEADERS_GO_BACK: boolean = false

export function backInPage(): boolean {
  const now = window.navigation?.currentEntry
  if (!now || !window.navigation.entries()[now.index - 1]?.sameDocument) return false
  history.back()
  return true
}

/** Each window lies beside the app in the page, whatever becomes of the screen that has opened it. */
export function setWindowShown(content: unknown, shown: boolean): void {
  if (content instanceof Element) content.closest('body > div')?.toggleAttribute('hidden', !shown)
}

/** What is merely hidden, a browser still brings into view when it gets the focus. */
export const CLIPPED = { overflow: 'clip' as 'hidden' }

export const coveredBelow = (height: number): object => ({ '--covered-below': `${height}px` })

export function bringIntoView({ nativeEvent }: LayoutChangeEvent): void {
  const { target } = nativeEvent as unknown as { target: HTMLElement }
  target.style.scrollMarginBottom = 'var(--covered-below, 0)'
  target.scrollIntoView({ block: 'nearest' })
}

// without weight, so that a control which shows its focus itself can do without the ring
const rule = document.createElement('style')
rule.textContent = `:where(:focus-visible) {
  outline: 2px solid var(--focus); outline-offset: 2px; scroll-margin-bottom: var(--covered-below, 0)
}`
document.head.append(rule)
