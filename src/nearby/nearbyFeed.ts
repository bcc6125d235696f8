import { daysBetween } from '../i18n/dates'
import { t } from '../i18n/i18n'
import type { LocationResult } from '../location/position'
import { activityQrApi, api } from '../services/api'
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
import { liveRefetchDelay } from './nearbyWatch'
import { RANGE_CAP_M } from './ranges'

const PAGE_SIZE = 100

/** Null: whoever opened them; else all friends or those of one group. */
export type FriendsFilter = Id | 'all' | null

interface Question {
  day: DayPos
  friends: FriendsFilter
}

interface Answer extends Question {
  intents: Intent[]
  /** All that there are that day. */
  total?: number
  focus?: NearbyReply['focus']
  at: number
}

/** A card on which the user has asked to join: it stays to tell what comes of it, also when the list has lost it. */
export interface KeptCard {
  intent: Intent
  /** Where it stands among the cards. */
  place: number
  /** Windows are open that would close with the card, or the request is being sent. */
  isJoining: boolean
  /** The activity is over, or not for this user any more. */
  isGone: boolean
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
  kept: readonly KeptCard[]
}

const START: Feed = {
  day: 0,
  friends: null,
  place: null,
  answer: null,
  error: null,
  isOpen: false,
  isUpdating: false,
  kept: [],
}

/** The open activities of one day around the user. */
export function createNearbyFeed(locate: () => Promise<LocationResult>) {
  const state = createStore(START)
  const begin = numberedRuns()
  const beginLocating = numberedRuns()
  const isMine = sessionGuard()
  let refetch: ReturnType<typeof setTimeout> | undefined
  const change = (part: Partial<Feed>) => state.set({ ...state.get(), ...part })

  const changeKept = (id: Id, part: Partial<KeptCard>) =>
    change({ kept: state.get().kept.map(card => (card.intent.id === id ? { ...card, ...part } : card)) })
  const put = (card: KeptCard) => {
    const others = state.get().kept.filter(({ intent }) => intent.id !== card.intent.id)
    change({ kept: [...others, card].sort((a, b) => a.place - b.place) })
  }
  /** Another question: its answer has no place for them. */
  const letGo = () => {
    if (state.get().kept.length > 0) change({ kept: state.get().kept.filter(({ isJoining }) => isJoining) })
  }

  /** The list says nothing of what is full or over: each is read by itself. */
  async function readMissing({ intent }: KeptCard, isWanted: () => boolean): Promise<void> {
    try {
      const { activity } = await activityQrApi.preview(intent.id)
      const { starts_at, max_participants, participant_count, participants, spots_left } = activity
      const news = { max_participants, participant_count, participants, spots_left }
      const now = { ...intent, ...news, starts_at: starts_at ?? undefined }
      if (isWanted()) changeKept(intent.id, { intent: now, isGone: false })
    } catch (failure) {
      if (codeOf(failure) === 'intent_not_found' && isWanted()) changeKept(intent.id, { isGone: true })
    }
  }

  async function ask(quietly: boolean): Promise<void> {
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
      const answer = { day, friends, intents, total, focus, at: Date.now() }
      const kept = state.get().kept.map(card => {
        const intent = intents.find(({ id }) => id === card.intent.id)
        return intent ? { ...card, intent, isGone: false } : card
      })
      change({ answer, error: null, isOpen: true, isUpdating: false, kept })
      const isWanted = () => state.get().answer === answer && isMine()
      for (const card of kept) if (!intents.includes(card.intent)) void readMissing(card, isWanted)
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
        answer?.day === day && answer.friends === friends && daysBetween(answer.at, Date.now()) === 0
      const isUnasked = quietly && !isUpdating
      if (isUnasked && isAnswered) return
      change({ error, answer: isAnswered ? answer : null, isOpen: true, isUpdating: false })
      if (!isUnasked) showError(error, { label: t('common.retry'), onPress: () => void load() })
    }
  }

  /** With `quietly` nobody has asked: a failure is not told, and the list that is there stays. */
  async function load(quietly = false): Promise<void> {
    if (!quietly) letGo()
    const isNewest = beginLocating()
    const place = await locate()
    if (!isNewest()) return // without a fix it takes long, and a later look may have one
    change({ place })
    await ask(quietly)
  }

  /** Something has changed around here. Several changes in a row are one question. */
  function refetchSoon(): void {
    refetch ??= setTimeout(() => {
      refetch = undefined
      void ask(true)
    }, liveRefetchDelay())
  }

  return {
    get: state.get,
    use: state.use,
    load,

    async choose(part: Partial<Question>): Promise<void> {
      const { answer, error } = state.get()
      letGo()
      change({ ...part, isUpdating: true, error: answer ? error : null })
      await ask(false)
    },

    /** From the press on. Gives what ends the way in, whatever came of it. */
    keep(intent: Intent, place: number): () => void {
      put({ intent, place, isJoining: true, isGone: false })
      return () => {
        changeKept(intent.id, { isJoining: false })
        refetchSoon() // a refusal means that the list is out of date
      }
    },
    /** The host hasn't answered yet. */
    keepAsked(intent: Intent, place: number): void {
      const isKept = state.get().kept.some(card => card.intent.id === intent.id)
      if (!isKept) put({ intent, place, isJoining: false, isGone: false })
    },

    refetchSoon,
    rest(): void {
      clearTimeout(refetch)
      refetch = undefined
    },
  }
}
