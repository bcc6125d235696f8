import type { KeyValueStore } from '../platform/storage'
import { createBus } from './bus'
import { isWithin } from './isWithin'
import { onSignOut } from './resets'

export const WELLBEING_HEADER = 'x-mevra-wellbeing'
export const SUPPORT_COOLDOWN_MS = 24 * 60 * 60 * 1000
export const SUPPORT_SHOWN_KEY = 'mevra.wellbeingShownAt'

export function wantsSupport(body: unknown): boolean {
  const { support, wellbeing } = Object(body)
  return support === 'self_harm' || wellbeing === true
}

export function headerWantsSupport(value: string | null | undefined): boolean {
  return value?.trim() === '1'
}

const supportRequested = createBus()
let supportShownAt = 0
let supportStorage: KeyValueStore | null = null
let storedTimeRead: Promise<void> = Promise.resolve()
/** Somebody needed the sheet while there was none. */
let supportWaits = false

/**
 * Opens the support sheet, at most once a day; true when it opened. Without a sheet on screen the request waits
 * for the next one, and the day begins only then.
 */
export function requestSupport(now = Date.now()): boolean {
  if (supportShownAt !== 0 && isWithin(SUPPORT_COOLDOWN_MS, supportShownAt, now)) return false
  supportWaits = !supportRequested.hasListeners()
  if (supportWaits) return false
  supportShownAt = now
  supportStorage?.set(SUPPORT_SHOWN_KEY, String(now)).catch(() => undefined)
  supportRequested.emit()
  return true
}

export function onSupportRequested(listener: () => void): () => void {
  const stop = supportRequested.on(listener)
  if (supportWaits) void openWaitingSupport()
  return stop
}

async function openWaitingSupport(): Promise<void> {
  await Promise.resolve() // the sheet that has just come asks for the stored time in the same breath
  await storedTimeRead
  if (!supportWaits) return
  supportWaits = false
  requestSupport()
}

/** Takes over when the sheet was last shown, also by an earlier run of the app. Never fails. */
export function loadSupportPrompt(storage: KeyValueStore): Promise<void> {
  supportStorage = storage
  storedTimeRead = storage.get(SUPPORT_SHOWN_KEY).then(
    text => {
      const stored = Number(text ?? Number.NaN)
      if (Number.isFinite(stored) && stored > supportShownAt) supportShownAt = stored
    },
    () => undefined,
  )
  return storedTimeRead
}

onSignOut(() => {
  supportWaits = false
})
