// What a browser's own way back does otherwise than a phone's.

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
