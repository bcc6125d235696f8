import { audienceFields } from '../../friends/groups/groupLists'
import { t } from '../../i18n/i18n'
import { reverseGeocode } from '../../location/placeNames'
import type { Destination, IntentDraft } from '../../services/records/activities'
import type { DestinationZone, Id, Point } from '../../services/records/common'
import { CUSTOM_ACTIVITY } from '../../ui/activityTypes'
import { IMMEDIATE_MINUTES, SCHEDULED_MINUTES } from '../days/startTimes'
import { categoryFor } from '../kinds/groupSize'
import type { CreateForm } from './createForm'
import { defaultDestination } from './defaultDestination'
import {
  againOf,
  audienceOf,
  choosesAge,
  customTitleOf,
  groupsInUse,
  type Surroundings,
  startOf,
  wishTypeFor,
} from './formRules'

/** Where people meet. Without a place that was picked, that is where the host is, for strangers only roughly. */
export async function destinationOf(
  { destination, visibility }: CreateForm,
  here: Point,
  language: string,
): Promise<Destination> {
  if (destination) return destination
  const near = (place: string) => t('destination.defaultNear', { place })
  const texts = { near, area: t('destination.defaultArea') }
  return defaultDestination(here, await reverseGeocode(here, language), texts, visibility === 'friends')
}

export interface Place {
  here: Point
  destination: Destination
}

/** What an attempt adds to the form. */
export interface Answers {
  /** To be given up for the new one. */
  replacing: readonly Id[]
  acknowledged: DestinationZone | null
}

/** As the server takes it; null when there is nothing to publish. */
export function intentDraft(
  form: CreateForm,
  around: Surroundings,
  { here, destination }: Place,
  { replacing, acknowledged }: Answers,
): IntentDraft | null {
  const title = customTitleOf(form)
  const activity_type = title ? CUSTOM_ACTIVITY : form.activityType
  if (!activity_type) return null
  const { day, kind, friendWish, groupSize } = form
  const again = againOf(form)
  const groupIds = groupsInUse(form, around) ?? form.groupIds // which the server refuses
  const description = form.details.trim()
  const start = startOf(form, around.now)
  const zone = acknowledged ?? (form.destination && form.destinationZone)
  const category = categoryFor(kind)
  return {
    activity_type,
    ...(title && { custom_title: title }),
    destination,
    ...(zone && { destination_zone_ack: zone }),
    travel_mode: form.travelMode,
    target_gender: audienceOf(form, around),
    ...audienceFields({ ...form, groupIds }),
    ...(form.anyAdult && choosesAge(form) && { age_range: 'any_adult' }),
    ...(again && { again_of: again.id }),
    ...(friendWish && friendWish.activityType === wishTypeFor(form) && { for_wish_of: friendWish.userId }),
    ...(description && { description }),
    ...here,
    ttl_minutes: day === 'now' ? IMMEDIATE_MINUTES : SCHEDULED_MINUTES,
    ...(category && { intent_category: category }),
    max_participants: groupSize,
    ...(start && { scheduled_at: start.toISOString() }),
    ...(replacing.length > 0 && { replace_conflict_ids: [...replacing] }),
  }
}
