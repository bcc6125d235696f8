import type { ViewProps } from 'react-native'
import type { Setting } from './accessibility'
import { onSettings, record, settingsOf } from './hook'
import type { Stop } from './once'

const lessMotion = window.matchMedia('(prefers-reduced-motion: reduce)')

const present = (setting: Setting): boolean =>
  setting === 'reduceMotion'
    ? (settingsOf('accessibility').reduceMotion ?? lessMotion.matches)
    : settingsOf('accessibility').screenReader

export async function readSetting(setting: Setting): Promise<boolean> {
  return present(setting)
}

export function onSetting(setting: Setting, changed: (on: boolean) => void): Stop {
  let last = present(setting)
  const look = () => {
    const on = present(setting)
    if (on === last) return
    last = on
    changed(on)
  }
  const stop = onSettings('accessibility', look)
  lessMotion.addEventListener('change', look)
  return () => {
    stop()
    lessMotion.removeEventListener('change', look)
  }
}

/**
 * A screen reader leaves the arrow keys to a slider, not to a group, and tells each new value by itself: without a text
 * it would be a number. But nobody would find buttons in a slider.
 */
export const stepper = (value: string, hasButtons: boolean): ViewProps =>
  hasButtons ? { role: 'group' } : { role: 'slider', 'aria-valuetext': value || ' ', 'aria-live': 'off' }

const DRAG_PX = 3
let pressedX = 0

export const sideClicks = (clicked: (side: 'left' | 'right') => void): object => ({
  onMouseDown(event: MouseEvent) {
    pressedX = event.clientX
  },
  onClick({ clientX, currentTarget }: MouseEvent) {
    if (Math.abs(clientX - pressedX) > DRAG_PX) return // that was a swipe
    const { left, width } = (currentTarget as Element).getBoundingClientRect()
    clicked(clientX < left + width / 2 ? 'left' : 'right')
  },
})

export const READS_NEW_REGIONS: boolean = false

let region: HTMLElement | undefined
const READ_MS = 10_000

export function announce(text: string, inAlert = false): void {
  record('accessibility', 'announce', text)
  if (inAlert) return // which is read by itself
  region ??= addRegion()
  const said = document.createElement('p') // not in place of the last, which may be the same or still unread
  said.textContent = text
  region.append(said)
  setTimeout(() => said.remove(), READ_MS)
}

/** In a closed root: a test that looks for a text on the screen must not find what was only said. */
function addRegion(): HTMLElement {
  const host = document.body.appendChild(document.createElement('div'))
  host.style.cssText = 'position: absolute; width: 1px; height: 1px; overflow: hidden; clip-path: inset(50%)'
  const live = document.createElement('div')
  live.ariaLive = 'polite'
  return host.attachShadow({ mode: 'closed' }).appendChild(live)
}
