import { daysBetween } from '../i18n/dates'
import { t } from '../i18n/i18n'
import type { LocationResult } from '../location/position'
import { api } from '../services/api'
import { codeOf } from '../services/client'
import { errorMessage } from '../services/errorMessage'
import { numberedRuns } from '../services/numberedRuns'
import type { Intent, NearbyReply } from '../services/records/activities'
import type { Id } from '../services/records/common'
import { sessionGuard } from '../services/sessionGuard'
import { createStore } from '../services/store'
import { showError } from '../ui/popups'
import { setActivityLimits } from './days/dayLimits'
import type { DayPos } from './days/startTimes'
import { nearbyWindow } from './feedRules'
import type { ListAnswer } from './joining/useKeptCards'
import { liveRefetchDelay } from './nearbyWatch'
import { RANGE_CAP_M } from './ranges'

const PAGE_SIZE = 100

/** Null: whoever opened them; else all friends or those of one group. */
export type FriendsFilter = Id | 'all' | null

interface Question {
  day: DayPos
  friends: FriendsFilter
}

interface Answer extends Question, ListAnswer {
  /** Where the day begins: what it is called changes over night. */
  from: Date
  intents: Intent[]
  /** All that there are that day. */
  total?: number
  focus?: NearbyReply['focus']
  at: number
}

export interface Feed extends Question {
  /** Around it is searched. */
  place: LocationResult | null
  /** Null: there is no list for what is asked. */
  answer: Answer | null
  /** Why the last attempt failed. */
  error: string | null
  /** The first attempt is over, whatever came of it. */
  isOpen: boolean
  /** Another day or other friends are on their way. */
  isUpdating: boolean
}

const START: Feed = {
  day: 0,
  friends: null,
  place: null,
  answer: null,
  error: null,
  isOpen: false,
  isUpdating: false,
}

/** The open activities of one day around the user. */
export function createNearbyFeed(locate: () => Promise<LocationResult>) {
  const state = createStore(START)
  const begin = numberedRuns()
  const beginLocating = numberedRuns()
  const isMine = sessionGuard()
  let look = 0
  let countedFrom = new Date()
  let refetch: ReturnType<typeof setTimeout> | undefined
  const change = (part: Partial<Feed>) => state.set({ ...state.get(), ...part })

  /** What was chosen stays that day until it is over: yesterday's "Tomorrow" is today. */
  function countDays(): void {
    const now = new Date()
    const passed = daysBetween(countedFrom, now)
    countedFrom = now
    const { day } = state.get()
    if (passed !== 0 && day !== 'now' && day > 0) change({ day: Math.max(0, day - passed) })
  }

  async function ask(quietly: boolean): Promise<void> {
    countDays()
    const { place, day, friends } = state.get()
    if (!place || !isMine()) return
    const isNewest = begin()
    const { from, to } = nearbyWindow(new Date(), day)
    try {
      const reply = await api.nearbyIntents({
        ...place.coords,
        origin: place.source,
        radius_m: RANGE_CAP_M,
        limit: PAGE_SIZE,
        day_from: from.toISOString(),
        day_to: to.toISOString(),
        ...(friends === 'all' ? { friends_only: true } : friends && { friend_group: friends }),
      })
      if (!isNewest() || !isMine()) return
      const { intents, total_available: total, focus, activity_limits: limits } = reply
      if (limits) setActivityLimits(limits)
      const answer = { day, from, friends, intents, total, focus, look, at: Date.now() }
      change({ answer, error: null, isOpen: true, isUpdating: false })
    } catch (failure) {
      if (!isNewest() || !isMine()) return
      if (friends !== null && friends !== 'all' && codeOf(failure) === 'friend_group_not_found') {
        change({ friends: 'all' }) // it was deleted on another phone
        if (!quietly) showError(errorMessage(t, failure))
        return ask(quietly)
      }
      const error = errorMessage(t, failure)
      const { answer, isUpdating } = state.get()
      // today's list must not pass for tomorrow's, nor yesterday's for today's
      const isAnswered =
        answer?.friends === friends &&
        (answer.day === 'now') === (day === 'now') &&
        daysBetween(answer.from, from) === 0
      const isUnasked = quietly && !isUpdating
      if (isUnasked && isAnswered) return
      change({ error, answer: isAnswered ? answer : null, isOpen: true, isUpdating: false })
      if (!isUnasked) showError(error, { label: t('common.retry'), onPress: () => void load() })
    }
  }

  /** With `quietly` nobody has asked: a failure is not told, and the list that is there stays. */
  async function load(quietly = false): Promise<void> {
    if (!quietly) look += 1
    countDays() // the screen does so too, and the position may take long
    const isNewest = beginLocating()
    const place = await locate()
    if (!isNewest()) return // without a fix it takes long, and a later look may have one
    change({ place })
    await ask(quietly)
  }

  return {
    get: state.get,
    use: state.use,
    load,

    async choose(part: Partial<Question>): Promise<void> {
      const { answer, error } = state.get()
      look += 1
      change({ ...part, isUpdating: true, error: answer ? error : null })
      await ask(false)
    },

    /** Something has changed around here. Several changes in a row are one question. */
    refetchSoon(): void {
      refetch ??= setTimeout(() => {
        refetch = undefined
        void ask(true)
      }, liveRefetchDelay())
    },
    rest(): void {
      clearTimeout(refetch)
      refetch = undefined
    },
  }
}
