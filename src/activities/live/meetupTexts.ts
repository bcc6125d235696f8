import { timeText } from '../../i18n/dates'
import type { Translate } from '../../i18n/i18n'
import { formatDistance } from '../../location/distanceText'
import { hasDestination } from '../../location/map/pinPoint'
import { etaMinutes, type RoutePerson } from '../../location/map/routeLines'
import type { MemberRoute } from '../../location/travel/useDrivingRoutes'
import type { Id, Iso, Point } from '../../services/records/common'
import type { MyActivity } from '../../services/records/myActivities'
import type { MeetState } from '../../services/records/socket'

export interface MeetupPerson {
  id: Id
  /** "You" for the user. */
  name: string
  /** Also the user's own: where there is no photo stands its initial. */
  ownName?: string | null
  isMe: boolean
  avatarUrl: string | null | undefined
}

export function peopleOf(
  t: Translate,
  { owner, participants }: Pick<MyActivity, 'owner' | 'participants'>,
  myUserId: Id,
): MeetupPerson[] {
  return [owner, ...participants].map(({ id, display_name, avatar_url }) => ({
    id,
    name: id === myUserId ? t('meetupMap.you') : display_name || t('nearby.anonymous'),
    ownName: display_name,
    isMe: id === myUserId,
    avatarUrl: avatar_url,
  }))
}

/** Where everybody is heading: the destination, else where people meet. */
export function targetOf(t: Translate, activity: MyActivity): (Point & { name: string }) | null {
  if (hasDestination(activity)) {
    const { destination_name: name, destination_lat: lat, destination_lng: lng } = activity
    return { name, lat, lng }
  }
  const { lat, lng } = activity
  return lat == null || lng == null ? null : { name: t('liveMap.meetingPoint'), lat, lng }
}

export function metText(t: Translate, meet: MeetState | null): string | null {
  if (!meet || meet.met_count === 0 || meet.total < 2) return null
  const { met_count: met, total, complete } = meet
  if (!complete) return t('meetMap.metPartial', { met, total })
  return total === 2 ? t('meetMap.metPair') : t('meetMap.metAll', { total })
}

const LEGENDS = {
  driving: 'travel.legendDrive',
  walking: 'travel.legendWalk',
  cycling: 'travel.legendBike',
} as const

/** How far somebody is; null when there is nowhere to go. */
export function statusText(
  t: Translate,
  {
    arrivedAt,
    hasTarget,
    route,
    line,
  }: { arrivedAt?: Iso; hasTarget: boolean; route?: MemberRoute; line?: RoutePerson },
): string | null {
  const status = () => {
    if (arrivedAt) return t('meetupMap.arrivedAt', { time: timeText(arrivedAt) })
    if (!hasTarget) return null
    if (route) {
      const distance = formatDistance(t, route.distance_m)
      return t(LEGENDS[route.mode], { distance, minutes: etaMinutes(route.duration_s) })
    }
    if (line) return t('meetupMap.legendStraight', { distance: formatDistance(t, line.distanceM) })
    return t('meetupMap.noLocation')
  }
  return [status(), line?.approximate && t('meetupMap.approximate')].filter(Boolean).join(' ') || null
}
