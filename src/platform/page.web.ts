import type { LayoutChangeEvent } from 'react-native'
import './camera' // it asks whether there is one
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

const WINDOW = 'body > div:not([hidden]) [aria-modal], dialog[open]'

// as on a phone, Back closes an open window and leaves the screen below it where it is
window.navigation?.addEventListener('navigate', event => {
  const isBack = event.destination.index < (navigation.currentEntry?.index ?? 0)
  if (event.navigationType !== 'traverse' || !event.userInitiated || !event.cancelable || !isBack) return
  const windows = [...document.querySelectorAll(WINDOW)]
  if (!windows.some(one => getComputedStyle(one).pointerEvents !== 'none')) return // none, or it is just going
  event.preventDefault()
  const inside = document.activeElement ?? document.body
  inside.dispatchEvent(new KeyboardEvent('keyup', { key: 'Escape', bubbles: true }))
})

// some browsers bring back the whole page as it was left: cut off from the server, and perhaps in another language
addEventListener('pageshow', event => {
  if (event.persisted) location.reload()
})

// The router waits a tenth of a second for the browser to go back, then writes the new address. A busy one is still at
// the entry that it leaves: once it arrives, the old address would lead the router away again.
const addresses = new Map<string, string | URL | null | undefined>()
const { replaceState } = history
history.replaceState = (entry, unused, address) => {
  if (entry?.id) addresses.set(entry.id, address)
  replaceState.call(history, entry, unused, address)
}
const readdress = ({ state: entry }: PopStateEvent) => {
  if (entry?.id) replaceState.call(history, entry, '', addresses.get(entry.id))
}
window.addEventListener('popstate', readdress, true)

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
