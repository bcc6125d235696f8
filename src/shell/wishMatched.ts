import { router } from 'expo-router'
import { askOwner } from '../account/askOwner'
import { t } from '../i18n/i18n'
import { distanceAway } from '../location/distanceText'
import { stopWish } from '../nearby/wishes/myWishes'
import type { Id } from '../services/records/common'
import type { WishMatch } from '../services/records/socket'
import { onSignOut } from '../services/resets'
import { sessionGuard } from '../services/sessionGuard'
import { activityTitle } from '../ui/activityTypes'
import { openRoute } from '../ui/openRoute'
import { routeForNotification } from './notifications/taps'
import { setLiveModal } from './realtime/liveModal'

const prompted = new Set<Id>()
onSignOut(() => prompted.clear())

export async function promptWishMatched(match: WishMatch): Promise<void> {
  const { intent_id, activity_type, direct, distance_m } = match
  if (prompted.has(intent_id)) return
  prompted.add(intent_id)

  const isMine = sessionGuard()
  const activity = activityTitle(t, { activity_type })
  const name = match.host_name || t('notifications.someone')
  const answer = await askOwner(
    t('wishes.matchedTitle', { activity }),
    direct || distance_m == null
      ? t('wishes.matchedForYou', { name, activity })
      : t('wishes.matchedBody', { name, activity, distance: distanceAway(t, distance_m) }),
    [
      { id: 'stop', text: t('wishes.stopSearching'), style: 'destructive' },
      { id: 'keep', text: t('wishes.keepSearching'), style: 'cancel' },
      { id: 'join', text: t('wishes.askToJoin') },
    ],
    false, // whoever is writing would tap it away with the next letter
  )
  if (!isMine()) return // the dialog outlived whoever was asked

  if (answer === 'stop') stopWish(activity_type)
  const route = answer === 'join' && routeForNotification({ type: 'wish:matched', intent_id })
  if (!route) return
  setLiveModal(null)
  openRoute(router, route)
}
