import { useEffect, useState } from 'react'
import { notificationsApi } from '../../services/api'
import { numberedRuns } from '../../services/numberedRuns'
import { onSignOut } from '../../services/resets'
import { createStore } from '../../services/store'

/** Whether the server holds back every notification. Null until it has told. */
const focusMode = createStore<boolean | null>(null)
const begin = numberedRuns()

export const focusModeValue = focusMode.get
export const subscribeFocusMode = focusMode.subscribe

export function setFocusMode(value: boolean | null): void {
  begin() // an answer that is on its way is older than this
  focusMode.set(value)
}

export function resetFocusMode(): void {
  setFocusMode(null)
}
onSignOut(resetFocusMode, 'focusMode')

/** Asks the server, unless it has told already. */
export async function loadFocusMode(): Promise<void> {
  if (focusMode.get() !== null) return
  const isNewest = begin()
  const reply = await notificationsApi.get().catch(() => null) // unknown: whoever opens the menu asks again
  if (reply && isNewest()) focusMode.set(reply.focus_mode_active ?? false)
}

/** The new value shows at once, and goes back when the server refuses it. */
export async function toggleFocusMode(): Promise<boolean> {
  const before = focusMode.get()
  if (before === null) return false
  const isNewest = begin()
  focusMode.set(!before)
  try {
    const reply = await notificationsApi.update({ focus_mode_active: !before })
    if (isNewest()) focusMode.set(reply.focus_mode_active ?? false)
    return true
  } catch {
    if (isNewest()) focusMode.set(before)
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
