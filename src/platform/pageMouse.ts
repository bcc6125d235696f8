// For whoever uses the page with a mouse, and drags what a finger swipes.

/** So far it may move within a press. */
const PRESS_SLOP = 10

interface Held {
  element: Element
  /** Where that stood, and the mouse. */
  left: number
  x: number
  /** Around it, while the mouse is down: most have no wheel for a row that scrolls sideways, and no bar shows there. */
  row: Element | null
  scrolled: number
  isDragged: boolean
}
let held: Held | null = null

const leftOf = (element: Element) => element.getBoundingClientRect().left

function rowAround(element: Element | null): Element | null {
  if (!element || element.matches('input, textarea')) return null
  const isRow = element.scrollWidth > element.clientWidth && getComputedStyle(element).overflowX === 'auto'
  return isRow ? element : rowAround(element.parentElement)
}

const down = ({ target, button, clientX: x, pointerType }: PointerEvent) => {
  held = null
  if (pointerType !== 'mouse' || button !== 0 || !(target instanceof Element)) return
  const row = rowAround(target)
  held = { element: target, left: leftOf(target), x, row, scrolled: row?.scrollLeft ?? 0, isDragged: false }
}
const move = ({ clientX, buttons }: PointerEvent) => {
  if (buttons === 0) up() // it was let go outside the window
  if (!held?.row) return
  held.isDragged ||= Math.abs(clientX - held.x) > PRESS_SLOP
  if (held.isDragged) held.row.scrollLeft = held.scrolled + held.x - clientX
}
const up = () => {
  if (held) held.row = null
}
/** What goes along with the mouse is still below it when that lets go, and a browser would press it. */
const click = (event: MouseEvent) => {
  if (!held || event.detail === 0) return // a key
  const { element, left, x, isDragged } = held
  const taken = Math.min(Math.abs(event.clientX - x), Math.abs(leftOf(element) - left))
  if (isDragged || taken > PRESS_SLOP) event.stopPropagation()
}
window.addEventListener('pointerdown', down, true)
window.addEventListener('pointermove', move, true)
window.addEventListener('pointerup', up, true)
window.addEventListener('click', click, true)
for (const type of ['selectstart', 'dragstart']) {
  window.addEventListener(type, event => held?.row && event.preventDefault(), true)
}
