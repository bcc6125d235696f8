import { useEffect } from 'react'
import { currentLanguage } from '../../i18n/i18n'
import { preferredLocales } from '../../platform/locale'
import { holidayApi } from '../../services/api'
import { isWithin } from '../../services/isWithin'
import type { Holiday } from '../../services/records/app'
import { createStore } from '../../services/store'
import { useComebacks } from '../../ui/comeback'

const FRESH_MS = 30 * 60 * 1000

/** The same for everybody, so it outlives a sign-out. */
const holiday = createStore<Holiday | null>(null)
let loaded = { at: 0, language: '' }
let loading: Promise<void> | null = null

export const holidayValue = holiday.get

export function subscribeHoliday(changed: (current: Holiday | null) => void): () => void {
  return holiday.subscribe(() => changed(holiday.get()))
}

async function load(language: string): Promise<void> {
  try {
    const { holiday: current = null } = await holidayApi.current(language, preferredLocales()[0]?.region)
    loaded = { at: Date.now(), language }
    if (JSON.stringify(current) !== JSON.stringify(holiday.get())) holiday.set(current)
  } catch {} // the next one who asks tries again
}

/** Never fails. */
export function loadHoliday(force = false): Promise<void> {
  if (loading) return loading
  const language = currentLanguage()
  const fresh = isWithin(FRESH_MS, loaded.at, Date.now()) && loaded.language === language
  if (fresh && !force) return Promise.resolve()
  loading = load(language).finally(() => {
    loading = null
  })
  return loading
}

export function useHoliday(): Holiday | null {
  const comeback = useComebacks()
  // biome-ignore lint/correctness/useExhaustiveDependencies: another day may have another holiday
  useEffect(() => void loadHoliday(), [comeback])
  return holiday.use()
}
