import { dateText, daysBetween, timeText } from '../../i18n/dates'
import { t } from '../../i18n/i18n'
import type { OverlapConflict } from '../../services/records/activities'
import type { Id, Iso } from '../../services/records/common'
import { activityTitle } from '../../ui/activityTypes'

const OVERLAP = 'activity_time_overlap'

const clock = (at: Iso | Date) => timeText(at)

/** The other activity that a refusal names; without an id and an end there is nothing to replace. */
export function overlapConflict(details: unknown): OverlapConflict | null {
  const { conflict } = Object(details)
  const { id, expires_at } = Object(conflict)
  return typeof id === 'string' && typeof expires_at === 'string' ? conflict : null
}

/** When an activity runs: "now, until 15:00", "tomorrow 14:00–15:00", "Fri 12/6 14:00–15:00". */
export function conflictWhen(
  { starts_at, expires_at }: { starts_at?: Iso | null; expires_at: Iso },
  now: Date,
): string {
  const start = new Date(starts_at ?? now)
  const end = clock(expires_at)
  if (!(start > now)) return t('activityErrors.nowUntil', { end })
  const days = daysBetween(now, start)
  const day =
    days === 0
      ? t('activityErrors.today')
      : days === 1
        ? t('activityErrors.tomorrow')
        : `${dateText(start, { weekday: 'short' })} ${start.getDate()}/${start.getMonth() + 1}`
  return t('activityErrors.range', { day, start: clock(start), end })
}

/** Why an activity can't be opened or joined; null when something else is wrong. */
export function overlapMessage(
  code: string | null,
  details: unknown,
  action: 'create' | 'join',
  now = new Date(),
): string | null {
  const conflict = code === OVERLAP ? overlapConflict(details) : null
  if (!conflict) return null
  const role = conflict.role === 'owner' ? 'owner' : 'member'
  return t(`activityErrors.overlap_${action}_${role}`, {
    title: activityTitle(t, conflict),
    when: conflictWhen(conflict, now),
    end: clock(conflict.expires_at),
  })
}

/** The conflict to offer for replacement: one that the server reports again has been offered already. */
export function swapConflict(
  code: string | null,
  details: unknown,
  replacingIds: readonly Id[],
): OverlapConflict | null {
  const conflict = code === OVERLAP ? overlapConflict(details) : null
  return conflict && !replacingIds.includes(conflict.id) ? conflict : null
}
