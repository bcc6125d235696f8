import { dateText } from '../../i18n/dates'
import type { Translate } from '../../i18n/i18n'
import type { Iso } from '../../services/records/common'

const TIME = { hour: '2-digit', minute: '2-digit', hourCycle: 'h23' } as const

/** Null: at once. */
export function startText(t: Translate, startsAt: Iso | null | undefined, length: 'short' | 'long'): string {
  if (!startsAt) return t('activitiesTab.now')
  const month = length === 'long' ? 'short' : 'numeric'
  return dateText(startsAt, { weekday: length, day: 'numeric', month, ...TIME })
}
