import { useEffect, useState } from 'react'
import { notificationsApi } from '../../services/api'
import type { NotificationPrefs } from '../../services/records/app'
import { onSignOut } from '../../services/resets'
import { createStore } from '../../services/store'

/** Whether the server holds back every notification. Null until it has told. */
const focusMode = createStore<boolean | null>(null)
/** Raised by each change: what was asked before knows nothing of it. */
let version = 0
let saving = false

export const focusModeValue = focusMode.get
export const useFocusModeValue = focusMode.use

export function setFocusMode(value: boolean | null): void {
  version += 1
  saving = false
  focusMode.set(value)
}

export function resetFocusMode(): void {
  setFocusMode(null)
}
onSignOut(resetFocusMode, 'focusMode')

/** Every answer about the notification settings tells the focus mode too. Call this with the question. */
export function hearFocusMode(): (answer: Pick<NotificationPrefs, 'focus_mode_active'>) => void {
  const asked = version
  return ({ focus_mode_active }) => {
    if (asked === version && !saving) focusMode.set(focus_mode_active ?? false)
  }
}

/** Asks the server, unless it has told already. */
export async function loadFocusMode(): Promise<void> {
  if (focusMode.get() !== null) return
  const hear = hearFocusMode()
  await notificationsApi.get().then(hear, () => undefined) // unknown: whoever opens the menu asks again
}

/** The new value shows at once, and goes back when the server refuses it. */
export async function toggleFocusMode(): Promise<boolean> {
  const before = focusMode.get()
  if (before === null) return false
  setFocusMode(!before)
  const mine = version
  saving = true
  try {
    const reply = await notificationsApi.update({ focus_mode_active: !before })
    if (mine === version) setFocusMode(reply.focus_mode_active ?? false)
    return true
  } catch {
    if (mine !== version) return true // whoever is there now has chosen anew, or is somebody else
    setFocusMode(before)
    return false
  }
}

export interface FocusMode {
  active: boolean | null
  saving: boolean
  /** Answers whether it was saved. */
  toggle(): Promise<boolean>
}

export function useFocusMode(): FocusMode {
  const active = focusMode.use()
  const [saving, setSaving] = useState(false)
  useEffect(() => {
    void loadFocusMode()
  }, [])
  return {
    active,
    saving,
    async toggle() {
      setSaving(true)
      const saved = await toggleFocusMode()
      setSaving(false)
      return saved
    },
  }
}
