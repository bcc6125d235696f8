import { dayAndTimeText } from '../../i18n/dates'
import type { Translate } from '../../i18n/i18n'
import type { ActivityType, Id, Iso, Visibility } from '../../services/records/common'
import { activityTitle } from '../../ui/activityTypes'
import { messageWithLink } from './shareLinks'

/** What a share sheet tells of an activity. */
export interface SharedActivity {
  id: Id
  activity_type: ActivityType
  custom_title?: string | null
  /** Absent: it runs now. */
  starts_at?: Iso | null
  spots_left?: number
  visibility: Visibility
}

export function shareTime(t: Translate, startsAt: Iso | null | undefined): string {
  if (!startsAt) return t('share.now')
  return dayAndTimeText(startsAt)
}

/** The invitation, with the link in its last line. */
export function shareMessage(t: Translate, activity: SharedActivity, url: string): string {
  const title = activityTitle(t, activity)
  const when = shareTime(t, activity.starts_at)
  const { spots_left: count = 0 } = activity
  const text =
    count > 0
      ? t('share.message', { title, when, spots: t('activityPreview.spotsLeft', { count }) })
      : t('share.messageNoSpots', { title, when })
  return messageWithLink(text, url)
}
