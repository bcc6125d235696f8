import type { PickedMedia } from '../../chat/media/pickedMedia'
import { daysBetween } from '../../i18n/dates'
import { DEFAULT_TRAVEL_MODE } from '../../location/travel/travelModes'
import type { Destination } from '../../services/records/activities'
import type {
  ActivityType,
  DestinationZone,
  Id,
  TargetGender,
  TravelMode,
} from '../../services/records/common'
import { createStore } from '../../services/store'
import { type DayPos, DEFAULT_WEEK_MINUTES, defaultMinutesFor } from '../days/startTimes'
import type { ActivityKind, SettingFilter } from '../kinds/ideas'

/** How much the field for the details takes, as a phone counts. */
export const DETAILS_MAX = 280

/** Phones keep it through updates: a field that is to hold something else needs another name. */
export interface CreateForm {
  /** Of the ideas to choose from. */
  setting: SettingFilter | null
  /** Null: the details name it. */
  activityType: ActivityType | null
  kind: ActivityKind
  details: string
  cover: PickedMedia | null
  destination: Destination | null
  /** The user has been warned of it. */
  destinationZone: DestinationZone | null
  travelMode: TravelMode
  day: DayPos
  /** Null: today is over. */
  todayMinutes: number | null
  weekMinutes: number
  targetGender: TargetGender
  visibility: 'public' | 'friends'
  /** Empty: all friends. */
  groupIds: Id[]
  allowNominations: boolean
  /** With the host. */
  groupSize: number
  anyAdult: boolean
  /** It repeats this activity, and its people are told; for as long as it is the same idea. */
  again: { id: Id; names: string[]; activityType: ActivityType | null } | null
  /** A friend has wished for this type. */
  friendWish: { userId: Id; activityType: ActivityType } | null
  /** An earlier activity has filled it, and its user has changed nothing since. */
  isAsItCame: boolean
}

/** Likely to be the same for the next activity. */
type Lasting =
  'setting' | 'day' | 'todayMinutes' | 'weekMinutes' | 'allowNominations' | 'groupSize' | 'anyAdult'

const FRESH: Omit<CreateForm, Lasting> = {
  activityType: null,
  kind: 'meetup',
  details: '',
  cover: null,
  destination: null,
  destinationZone: null,
  travelMode: DEFAULT_TRAVEL_MODE,
  targetGender: 'all',
  visibility: 'public',
  groupIds: [],
  again: null,
  friendWish: null,
  isAsItCame: false,
}

/** What was chosen for a day stays on it: yesterday's "Tomorrow" is today. */
function daysLater(form: CreateForm, passed: number, today: Date): CreateForm {
  if (form.day === 'now') return form
  const left = form.day - passed
  if (left < 0) return { ...form, day: 0, todayMinutes: defaultMinutesFor(0, today) }
  const minutes = form.day === 0 ? form.todayMinutes : form.weekMinutes
  if (left === 0) return { ...form, day: 0, todayMinutes: minutes }
  return { ...form, day: left, weekMinutes: minutes ?? DEFAULT_WEEK_MINUTES } // further west, it is yesterday
}

/** `kept` is what `all` gave: the form as it was, and what had been set aside. */
export function createForm(now = new Date(), [kept, ...keptAside]: readonly CreateForm[] = []) {
  const empty: CreateForm = {
    ...FRESH,
    setting: null,
    day: 'now',
    todayMinutes: defaultMinutesFor(0, now),
    weekMinutes: DEFAULT_WEEK_MINUTES,
    allowNominations: false,
    groupSize: 2,
    anyAdult: false,
  }
  const state = createStore({ ...empty, ...kept })
  const put = (part: Partial<CreateForm>) => state.set({ ...state.get(), ...part })
  const change = (part: Partial<CreateForm>) => put({ isAsItCame: false, ...part })
  let countedFrom = now
  /** What the user had begun when something else came into the form. The first comes back first. */
  let aside: readonly CreateForm[] = keptAside

  function putAside(form: CreateForm): void {
    if (isBegun(form) && !form.isAsItCame) aside = [{ ...form, friendWish: null }, ...aside]
  }
  function takeBack(): void {
    const [first, ...others] = aside
    aside = others
    change(first ?? FRESH)
  }
  return {
    get: state.get,
    all: (): readonly CreateForm[] => [state.get(), ...aside],
    change,
    countFrom(today: Date): void {
      const passed = daysBetween(countedFrom, today)
      countedFrom = today
      if (passed === 0) return
      aside = aside.map(form => daysLater(form, passed, today))
      state.set(daysLater(state.get(), passed, today))
    },
    /**
     * With something of its own: of what was in the form `before`, nothing would belong to it. Leaves alone what the
     * user has changed since, and everything once it is about another idea.
     */
    fill(part: Partial<CreateForm>, before: CreateForm): void {
      const now = state.get()
      if (!isSameIdea(now, before)) return
      // what was repeated before is a press away, and would look as if it hadn't been published
      if (!before.again) putAside(before)
      const next: Partial<CreateForm> = { ...FRESH, ...part }
      const fields = Object.keys(next) as (keyof CreateForm)[]
      const unchanged = fields.filter(field => now[field] === before[field])
      const isAsItCame = unchanged.length === fields.length
      put({ ...Object.fromEntries(unchanged.map(field => [field, next[field]])), isAsItCame })
    },
    /** For another idea. What was begun comes back once that is published, or left as it came. */
    setAside(): void {
      putAside(state.get())
      put(FRESH)
    },
    /** Whoever comes back later has something else in mind, unless they are at work `onThis`. */
    leave(onThis: boolean): void {
      const now = state.get()
      const isIdle = now.isAsItCame || !isBegun(now)
      if (aside.length > 0 && isIdle && !onThis) takeBack()
      else put({ friendWish: null })
    },
    /** What was sent is done with; what has come into the form meanwhile is not. */
    clear(sent: CreateForm, isSame = isSameIdea): void {
      aside = aside.filter(form => !isUnchanged(form, sent))
      const now = state.get()
      if (isSame(now, sent)) takeBack()
      else put({ cover: now.cover === sent.cover ? null : now.cover })
    },
    subscribe: state.subscribe,
    /** Most of the form has nothing to do with a letter typed. */
    use: state.usePart,
  }
}

export function isSameIdea(one: CreateForm, other: CreateForm): boolean {
  return (
    one.activityType === other.activityType &&
    one.kind === other.kind &&
    one.details === other.details &&
    one.again === other.again
  )
}

/** Nothing of it has been changed. That its friend is forgotten when the user leaves is no change of theirs. */
export function isUnchanged(form: CreateForm, sent: CreateForm): boolean {
  const [now, then] = [form, sent].map(one => ({ ...one, friendWish: null, isAsItCame: false }))
  return JSON.stringify(now) === JSON.stringify(then)
}

/** More than an idea was chosen: whoever loses it has work to do again. */
export function isBegun(form: CreateForm): boolean {
  const { details, cover, destination, again, visibility, targetGender } = form
  const isForSome = visibility === 'friends' || targetGender !== 'all'
  return isForSome || Boolean(details.trim() || cover || destination || again)
}

export type FormStore = ReturnType<typeof createForm>
