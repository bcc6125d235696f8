import { keepExisting } from '../../friends/groups/groupLists'
import { distanceM } from '../../location/distance'
import type { ActivityLimits } from '../../services/records/activities'
import type { ActivityType, Id, Point, TargetGender } from '../../services/records/common'
import type { FriendGroup } from '../../services/records/friends'
import type { Gender } from '../../services/records/profile'
import { containsSecret } from '../../services/redact'
import { activityDayKey, createGate } from '../days/dayLimits'
import { isValidStart, startForTiming, timingOf } from '../days/startTimes'
import { reachability, type TravelReach } from '../joining/reach'
import { APPROVAL_MIN_PARTICIPANTS, categoryFor } from '../kinds/groupSize'
import { wishTypeOf } from '../wishes/wishRules'
import type { CreateForm } from './createForm'
import { customTitleFromDetails } from './customTitle'

/** What the form is judged by, and isn't part of it. */
export interface Surroundings {
  /** Of the last look at the screen. */
  now: Date
  /** Null: not known well enough to say what is too far. */
  position: Point | null
  /** As last read; null: not read yet. */
  groups: readonly FriendGroup[] | null
  /** They have been read since the last look at the screen: what isn't among them is gone. */
  areGroupsNew: boolean
  /** Null: none is given; undefined: not read yet. */
  gender: Gender | null | undefined
}

/** Whoever was at the coffee isn't told that it takes place again when it has become a beer. */
export function againOf({ again, activityType }: CreateForm): CreateForm['again'] {
  return again?.activityType === activityType ? again : null
}

/** It has an idea already, and what belongs to that one would be published with this. */
export function isForAnother(form: CreateForm, type: ActivityType): boolean {
  return form.again !== null || (form.activityType ?? customTitleOf(form) ?? type) !== type
}

export function customTitleOf({ activityType, details }: CreateForm): string | null {
  return activityType === null ? customTitleFromDetails(details) : null
}

/** What people can wish for of it. */
export function wishTypeFor({ activityType, kind }: CreateForm): ActivityType | null {
  return activityType && wishTypeOf({ activity_type: activityType, intent_category: categoryFor(kind) })
}

/** Of a larger group, nobody asks for the age. */
export function choosesAge({ kind, groupSize }: CreateForm): boolean {
  return kind === 'meetup' && groupSize <= APPROVAL_MIN_PARTICIPANTS
}

export const TARGET_GENDERS: readonly TargetGender[] = ['all', 'female_only', 'male_only']

/** Only women invite women alone, and men men. */
export function canChooseAudience(value: TargetGender, ownGender: Surroundings['gender']): boolean {
  return value === 'all' || value === `${ownGender}_only`
}

/** Until the own gender has been read, what was chosen counts: "Everyone" would be more than the user wants. */
export function audienceOf(form: Pick<CreateForm, 'targetGender'>, { gender }: Surroundings): TargetGender {
  return gender === undefined || canChooseAudience(form.targetGender, gender) ? form.targetGender : 'all'
}

/**
 * Until the groups have been read, a chosen one counts: without it all friends would see the activity. Null: all that
 * were chosen have been deleted since, and who sees it has to be chosen anew.
 */
export function groupsInUse(
  { groupIds }: Pick<CreateForm, 'groupIds'>,
  { groups, areGroupsNew }: Pick<Surroundings, 'groups' | 'areGroupsNew'>,
): Id[] | null {
  if (!groups || !areGroupsNew || groupIds.length === 0) return groupIds
  const left = keepExisting(groupIds, groups)
  return left.length > 0 ? left : null
}

/** Null: it starts now, or no time is left today. */
export function startOf({ day, todayMinutes, weekMinutes }: CreateForm, now: Date): Date | null {
  const dayOffset = typeof day === 'number' ? day : 0
  return startForTiming(now, timingOf(day), { todayMinutes, dayOffset, weekMinutes })
}

export function startsInTime(form: CreateForm, now: Date): boolean {
  const start = startOf(form, now)
  return form.day === 'now' || (start !== null && isValidStart(new Date(), start))
}

/** Null: there is no way to measure. */
export function reachOf(
  form: CreateForm,
  { now, position }: Pick<Surroundings, 'now' | 'position'>,
): TravelReach | null {
  if (!form.destination || !position) return null
  const away = distanceM(position, form.destination)
  const starts_at = startOf(form, now)?.toISOString()
  return reachability(away, { starts_at }, now.getTime(), form.travelMode)
}

export function isDayFull(form: CreateForm, now: Date, limits: Partial<ActivityLimits> | null): boolean {
  const starts_at = startOf(form, now)?.toISOString()
  return createGate(limits, activityDayKey({ starts_at }, now.getTime())) === 'limit_reached'
}

export function canPublish(
  form: CreateForm,
  around: Surroundings,
  limits: Partial<ActivityLimits> | null,
): boolean {
  const isNamed = form.activityType !== null || customTitleOf(form) !== null
  const isForSomebody = form.visibility === 'public' || groupsInUse(form, around) !== null
  return (
    isNamed &&
    isForSomebody &&
    !isDayFull(form, around.now, limits) &&
    startsInTime(form, around.now) &&
    reachOf(form, around)?.ok !== false &&
    !containsSecret(form.details)
  )
}
