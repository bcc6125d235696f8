import { isTyping } from './keyboard'

// For whoever uses the page with the keys alone: what a browser does only for elements of its own.

/** What a browser presses with these keys only where the element is its own. */
const PRESSED: Record<string, string> = {
  ' ': ['checkbox', 'switch', 'radio', 'tab'].map(role => `[role=${role}]:not(input)`).join(),
  Enter: '[role=link]:not(a)',
}

const press = (event: KeyboardEvent) => {
  const { key, target, repeat } = event
  if (!(target instanceof HTMLElement) || !PRESSED[key]) return
  if (repeat && target.matches('button')) event.preventDefault() // held down, it would press what has the focus now
  if (!target.matches(PRESSED[key])) return
  event.preventDefault() // else the page scrolls
  if (!repeat) target.click()
}
window.addEventListener('keydown', press, true) // a pressable link keeps its keys to itself

/** Where the focus has been, the latest first. No fields: back in one, the user would be taken for writing. */
let visited: HTMLElement[] = []

document.addEventListener('focusin', ({ target }) => {
  if (!(target instanceof HTMLElement) || isTyping()) return
  visited = [target, ...visited.filter(element => element !== target && element.isConnected)]
})

/** Who points at things scrolls with the space bar: a button that got the focus back would take it for a press. */
let isPointing = false
window.addEventListener('pointerdown', () => (isPointing = true), true)
window.addEventListener('keydown', () => (isPointing = false), true)

const TITLED = '[aria-modal], [role=heading][aria-level="1"]'

/**
 * What had it is gone with its window or its screen: a browser would go on from the top of the page. From what goes
 * alone it goes on by itself, and an earlier button would take the next press.
 */
function bringFocusBack(from: Element): void {
  if (isPointing || document.activeElement !== document.body || from.isConnected) return
  const gone = from.getRootNode() as Element
  if (!gone.querySelector(TITLED)) return
  for (const element of visited) {
    element.focus({ preventScroll: true })
    if (document.activeElement === element) return
  }
}

let focused: EventTarget | null = null
document.addEventListener('focusin', ({ target }) => (focused = target))
/** No focusout: not every browser tells of one when what has the focus is removed. */
const noticeRemoved = (changes: MutationRecord[]) => {
  if (!(focused instanceof Element) || focused.isConnected) return
  const gone = focused.getRootNode() as ChildNode
  const change = changes.find(({ removedNodes }) => [...removedNodes].includes(gone))
  const selection = getSelection()
  if (change && selection?.isCollapsed) selection.collapse(change.target) // where some go on from, unless text is marked
  setTimeout(bringFocusBack, 0, focused)
  focused = null
}
new MutationObserver(noticeRemoved).observe(document, { childList: true, subtree: true })

/** The keys that a screen reader names to whoever comes upon a choice: they lead from one to the next. */
const step = (event: KeyboardEvent) => {
  const { key, target, altKey, ctrlKey, metaKey } = event
  if (!(target instanceof HTMLElement) || !/^Arrow/.test(key) || altKey || ctrlKey || metaKey) return
  const role = /^(menuitem|radio|tab)$/.exec(target.role ?? '')?.[0]
  const group = role && target.closest('[role=menu], [role=radiogroup], [role=tablist]')
  if (!group) return
  event.preventDefault() // else the page scrolls
  const onwards = getComputedStyle(target).direction === 'rtl' ? 'ArrowLeft' : 'ArrowRight'
  const choices = [...group.querySelectorAll<HTMLElement>(`[role=${role}]`)].filter(one => one.tabIndex === 0)
  const next = choices.indexOf(target) + (key === 'ArrowDown' || key === onwards ? 1 : -1)
  choices.at(next % choices.length)?.focus()
}
window.addEventListener('keydown', step)
