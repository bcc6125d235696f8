import type { Stop } from '../platform/once'
import { createHostStack } from '../services/hostStack'
import { isWithin } from '../services/isWithin'

export interface Popup {
  /** Translated. */
  message: string
  tone: 'error' | 'info' | 'success'
  /** Both or neither: a button needs its label. */
  actionLabel?: string
  onAction?(): void
}
export interface PopupMessage extends Popup {
  id: number
}

/** Called with null when whatever is shown has to go. */
export type PopupListener = (popup: PopupMessage | null) => void

export const DEDUPE_MS = 4000
/** What stands there for less, nobody has read. */
const UNREAD_MS = 1000

interface Shown {
  message: string
  at: number
}

const listeners = new Set<PopupListener>()
let lastShown: Shown | null = null
let standing: PopupMessage | null = null
/** Since when the user has it before them; null: not yet. */
let readSince: number | null = null
let popupCount = 0

export function shouldShow(last: Shown | null, message: string, now: number): boolean {
  if (message.trim() === '') return false
  return last?.message !== message || !isWithin(DEDUPE_MS, last.at, now)
}

/** For what many may raise at once, and is to be read once in a while. */
export function throttledOut(shownAt: number | undefined, everyMs: number, now: number): boolean {
  return shownAt !== undefined && isWithin(everyMs, shownAt, now)
}

/** Shows a short message above whatever screen is open. False: dropped, since the user has just read it. */
export function showPopup(popup: Popup, now = Date.now()): boolean {
  const { message } = popup
  if (!shouldShow(lastShown, message, now)) return false

  lastShown = { message, at: now }
  popupCount += 1
  readSince = hosts.isEmpty() ? now : null // without a host it waits for nobody
  tell({ ...popup, id: popupCount })
  return true
}

export function showError(message: string, action?: { label: string; onPress(): void }): boolean {
  return showPopup({
    message,
    tone: 'error',
    ...(action && { actionLabel: action.label, onAction: action.onPress }),
  })
}

export function dismissPopup(): void {
  tell(null)
}

/** Names the error that stands on the screen. */
export function standingError(): number | null {
  return standing?.tone === 'error' ? standing.id : null
}

/** What failed is tried anew: if its error still stands, it is no longer true, and the same one would be news. */
export function clearError(id: number | null): void {
  if (id === null || id !== standingError()) return
  lastShown = null
  dismissPopup()
}

/** For a host that has come above the one where the message stands. */
export function repeatPopup(): void {
  tell(standing)
}

/** The user has it before them, from now on for so long. */
export function readPopup(popup: PopupMessage, forMs: number, now = Date.now()): Stop {
  readSince ??= now
  const timer = setTimeout(() => {
    if (popup === standing) dismissPopup()
  }, forMs)
  return () => clearTimeout(timer)
}

/**
 * Another host is on top, or the user turns away: what nobody has read yet is still to be read there, all else went
 * with the last one. Where none is left, the next may be somebody else's.
 */
export function passOnPopup(now = Date.now()): void {
  const isUnread = readSince === null || isWithin(UNREAD_MS, readSince, now)
  tell(isUnread && !hosts.isEmpty() ? standing : null)
}

function tell(popup: PopupMessage | null): void {
  standing = popup
  for (const listener of [...listeners]) listener(popup)
}

export function subscribePopups(listener: PopupListener): () => void {
  const entry: PopupListener = popup => listener(popup)
  listeners.add(entry)
  return () => {
    listeners.delete(entry)
  }
}

const hosts = createHostStack()
export const registerPopupHost = hosts.register
export const isTopPopupHost = hosts.isTop
