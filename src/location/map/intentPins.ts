import type { Translate } from '../../i18n/i18n'
import { isKnownActivity } from '../../ui/activityTypes'
import type { MappedIntent } from './IntentsMap'

/** What a pin says: the kind of activity, and whose it is. */
export function pinTexts(t: Translate, intent: MappedIntent, isMine: boolean) {
  const { activity_type, display_name } = intent
  return {
    title: isKnownActivity(activity_type) ? t(`activities.${activity_type}`) : activity_type,
    subtitle: isMine ? t('nearby.you') : display_name || t('nearby.anonymous'),
  }
}

/** Around two pins or more: they stand above their points, and buttons lie below. */
export const MAP_EDGE_PADDING = { top: 56, right: 32, bottom: 20, left: 32 }
