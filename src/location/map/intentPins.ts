import type { Translate } from '../../i18n/i18n'
import { activityTitle } from '../../ui/activityTypes'
import type { MappedIntent } from './IntentsMap'

/** What a pin says: the activity, and whose it is. */
export function pinTexts(t: Translate, intent: MappedIntent, isMine: boolean) {
  return {
    title: activityTitle(t, intent),
    subtitle: isMine ? t('nearby.you') : intent.display_name || t('nearby.anonymous'),
  }
}

/** Around two pins or more: they stand above their points, and buttons lie below. */
export const MAP_EDGE_PADDING = { top: 56, right: 32, bottom: 20, left: 32 }
