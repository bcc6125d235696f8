import { daysBetween } from '../../i18n/dates'
import { isTravelMode } from '../../location/travel/travelModes'
import type { AgainTemplate, Destination } from '../../services/records/activities'
import type { Id, IntentCategory } from '../../services/records/common'
import { isKnownActivity } from '../../ui/activityTypes'
import type { ActivityKind } from '../kinds/ideas'
import type { CreateForm } from './createForm'
import { customTitleFromDetails } from './customTitle'
import { TARGET_GENDERS } from './formRules'

const KINDS: Partial<Record<IntentCategory, ActivityKind>> = {
  community_volunteer: 'community',
  volunteer: 'volunteer',
}

/** A type that this version doesn't know goes by its name, as what somebody made up. */
function named({ activity_type, custom_title, description }: Partial<AgainTemplate['template']>) {
  if (activity_type && isKnownActivity(activity_type)) {
    return { activityType: activity_type, details: description ?? '' }
  }
  const isTitled = customTitleFromDetails(description ?? '') === custom_title // its first line has named it
  return {
    activityType: null,
    details: [isTitled ? null : custom_title, description].filter(Boolean).join('\n'),
  }
}

const isPlace = (place: Destination | null | undefined): place is Destination =>
  Boolean(place?.name) && Number.isFinite(place?.lat) && Number.isFinite(place?.lng)

/** Empty when the form offers no such time. */
function startAt(startsAt: string | undefined, now: Date): Partial<CreateForm> {
  const start = new Date(startsAt ?? '')
  const days = daysBetween(now, start)
  if (!(days >= 0 && days <= 7)) return {}
  const minutes = start.getHours() * 60 + start.getMinutes()
  return { day: days, ...(days === 0 ? { todayMinutes: minutes } : { weekMinutes: minutes }) }
}

/** What an earlier activity puts into the form. */
export function repeated(
  id: Id,
  { template, starts_at, participants }: Partial<AgainTemplate>,
  someone: string,
  now: Date,
): Partial<CreateForm> {
  const earlier: Partial<AgainTemplate['template']> = template ?? {}
  const { visibility, target_gender, travel_mode, max_participants, destination } = earlier
  const isForFriends = visibility === 'friends' || visibility === 'friend_brings_friend'
  const idea = named(earlier)
  return {
    ...idea,
    kind: (earlier.intent_category && KINDS[earlier.intent_category]) ?? 'meetup',
    visibility: isForFriends ? 'friends' : 'public',
    groupIds: earlier.visible_group_ids ?? [],
    allowNominations: visibility === 'friend_brings_friend' || earlier.allow_nominations === true,
    targetGender: TARGET_GENDERS.find(gender => gender === target_gender) ?? 'all',
    anyAdult: earlier.age_range === 'any_adult',
    destination: isPlace(destination)
      ? { name: destination.name, lat: destination.lat, lng: destination.lng }
      : null,
    destinationZone: null, // the server asks where it still wants a warning
    ...(max_participants && max_participants >= 2 && { groupSize: max_participants }),
    ...(isTravelMode(travel_mode) && { travelMode: travel_mode }),
    ...startAt(starts_at, now),
    again: {
      id,
      names: (participants ?? []).map(({ display_name }) => display_name || someone),
      activityType: idea.activityType,
    },
  }
}
