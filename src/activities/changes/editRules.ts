import { daysBetween } from '../../i18n/dates'
import {
  DAY_SLOTS,
  type DayPos,
  dayAt,
  defaultMinutesFor,
  slotsWith,
  todaySlots,
} from '../../nearby/days/startTimes'
import type { Destination } from '../../services/records/activities'
import type { MyActivity, SuggestionBody } from '../../services/records/myActivities'

const LAST_DAY = 7
const LONGEST_MIN = 720

/** When an activity is to start. */
export interface StartPick {
  day: DayPos
  /** Of that day; null: it starts at once, or no time of the day is left. */
  minutes: number | null
}

type Timed = Pick<MyActivity, 'starts_at' | 'expires_at'>
type Placed = Pick<MyActivity, 'destination_name' | 'destination_lat' | 'destination_lng'>

/** It has begun. */
export function isTimeLocked({ starts_at }: Timed, now: Date): boolean {
  return !(Date.parse(starts_at ?? '') > now.getTime())
}

export function currentDestination(activity: Placed): Destination | null {
  const { destination_name: name, destination_lat: lat, destination_lng: lng } = activity
  return name && typeof lat === 'number' && typeof lng === 'number' ? { name, lat, lng } : null
}

/** How long it lasts, also when it starts at another time. */
export function durationMinutes({ starts_at, expires_at }: Timed): number {
  const minutes = Math.round((Date.parse(expires_at) - Date.parse(starts_at!)) / 60_000)
  return Math.min(Math.max(minutes, 1), LONGEST_MIN)
}

/** As the activity is planned. */
export function plannedStart(activity: Timed, now: Date): StartPick {
  if (isTimeLocked(activity, now)) return { day: 'now', minutes: null }
  const start = new Date(activity.starts_at!)
  return {
    day: Math.min(Math.max(daysBetween(now, start), 0), LAST_DAY),
    minutes: start.getHours() * 60 + start.getMinutes(),
  }
}

/** The times that a day offers, with the activity's own on its day: it need not be a half hour. */
export function slotsOf(day: number, planned: StartPick, now: Date): readonly number[] {
  const slots = day === 0 ? todaySlots(now) : DAY_SLOTS
  return day === planned.day ? slotsWith(slots, planned.minutes) : slots
}

export function pickOn(day: DayPos, now: Date): StartPick {
  return { day, minutes: day === 'now' ? null : defaultMinutesFor(day, now) }
}

export interface StartChoice extends StartPick {
  /** When it was chosen: the days count from then. */
  on: Date
}

/** Null: the start that the activity has, whatever its day and time are called later, or in another time zone. */
export function choiceOf(activity: Timed, pick: StartPick, now: Date): StartChoice | null {
  return isSameStart(pick, plannedStart(activity, now)) ? null : { ...pick, on: now }
}

/**
 * The choice as the days are called now: tomorrow may have become today. Where nothing was chosen, and once it can't be
 * any more, the activity's own start stands; a time that has passed gives way to the first one that is left.
 */
export function startNow(activity: Timed, chosen: StartChoice | null, now: Date): StartPick {
  if (!chosen || isTimeLocked(activity, now)) return plannedStart(activity, now)
  const { on, ...start } = chosen
  if (start.day === 'now') return start
  const day = start.day - daysBetween(on, now)
  const hasPassed = start.minutes !== null && dayAt(now, day, start.minutes) <= now
  return day < 0 || hasPassed ? pickOn(0, now) : { ...start, day }
}

const isSameStart = (one: StartPick, other: StartPick) =>
  one.day === other.day && one.minutes === other.minutes

/** Whether there is such a start: late in the evening today has none. */
export const isStart = ({ day, minutes }: StartPick) => day === 'now' || minutes !== null

/** What of an activity changes; nothing, where the choices are what it has. */
export function buildEdit(
  activity: Timed & Placed,
  choices: { start: StartPick; destination: Destination | null },
  now: Date,
): SuggestionBody {
  return {
    ...timeChange(activity, choices.start, now),
    ...(!isSamePlace(currentDestination(activity), choices.destination) && {
      destination: choices.destination,
    }),
  }
}

function timeChange(
  activity: Timed,
  start: StartPick,
  now: Date,
): Pick<SuggestionBody, 'scheduled_at' | 'ttl_minutes'> {
  const { day, minutes } = start
  if (!isStart(start) || isSameStart(start, plannedStart(activity, now))) return {}
  return {
    scheduled_at: day === 'now' ? null : dayAt(now, day, minutes!).toISOString(),
    ttl_minutes: durationMinutes(activity),
  }
}

function isSamePlace(one: Destination | null, other: Destination | null): boolean {
  return one?.name === other?.name && one?.lat === other?.lat && one?.lng === other?.lng
}
