import { useCallback, useEffect, useLayoutEffect, useMemo, useRef, useState } from 'react'
import { readMyActivities } from '../../activities/mine/readMyActivities'
import { distanceM } from '../../location/distance'
import { pinPoint } from '../../location/map/pinPoint'
import { activityQrApi } from '../../services/api'
import { codeOf } from '../../services/client'
import type { Intent } from '../../services/records/activities'
import type { Id } from '../../services/records/common'
import { useRealtime } from '../../shell/realtime/realtime'
import { type CardFilter, cardsOf } from '../feedRules'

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

/** What the server has told last. */
export interface ListAnswer {
  intents: readonly Intent[]
  /** The user's own looks at the list are counted, its quiet refreshes are not: these keep the cards. */
  look: number
}

const NONE: readonly KeptCard[] = []

/** Another start leaves an activity as long as it was; of its end, the server tells only the list. */
function movedTo(intent: Intent, starts_at: Intent['starts_at']): Intent {
  const laterMs = Date.parse(starts_at ?? '') - Date.parse(intent.starts_at ?? '')
  if (!laterMs) return { ...intent, starts_at }
  return { ...intent, starts_at, expires_at: new Date(Date.parse(intent.expires_at) + laterMs).toISOString() }
}

/** A preview only names the place. Whoever takes part or has asked reads all of it among their own activities. */
async function placeNow(intent: Intent): Promise<Partial<Intent>> {
  const { joined, requested = [] } = await readMyActivities()
  const mine = [...joined, ...requested].find(({ id }) => id === intent.id)
  if (!mine) return {}
  const place = {
    lat: mine.lat ?? intent.lat,
    lng: mine.lng ?? intent.lng,
    destination_name: mine.destination_name ?? undefined,
    destination_lat: mine.destination_lat ?? undefined,
    destination_lng: mine.destination_lng ?? undefined,
  }
  const hasMoved = distanceM(pinPoint(intent), pinPoint(place)) > 0
  return hasMoved ? { ...place, distance_m: Number.NaN } : place // what the list had measured leads to the old one
}

/** The list says nothing of what is full or over: each is read by itself. */
async function readMissing(intent: Intent): Promise<Partial<KeptCard>> {
  try {
    const { activity } = await activityQrApi.preview(intent.id)
    const { owner, starts_at, max_participants, participant_count, participants, spots_left } = activity
    const isIn = activity.viewer_status === 'member' || activity.viewer_status === 'pending'
    const news = {
      user_id: owner.id,
      display_name: owner.display_name ?? undefined,
      avatar_url: owner.avatar_url ?? undefined,
      owner_is_friend: owner.is_friend,
      max_participants,
      participant_count,
      participants,
      spots_left,
      ...(isIn && (await placeNow(intent))),
    }
    return { intent: { ...movedTo(intent, starts_at ?? undefined), ...news }, isGone: false }
  } catch (failure) {
    return codeOf(failure) === 'intent_not_found' ? { isGone: true } : {}
  }
}

/** The cards to draw: those that are listed, and those kept. `refetch` must stay the same function. */
export function useKeptCards(
  listed: readonly Intent[],
  answer: ListAnswer | null,
  { category, userId, dismissed, now }: CardFilter,
  refetch: () => void,
) {
  const { outgoingFor, refresh } = useRealtime()
  const [kept, setKept] = useState(NONE)
  const [look, setLook] = useState(answer?.look)
  if (look !== answer?.look) {
    setLook(answer?.look)
    setKept(kept.filter(({ isJoining }) => isJoining))
  }
  const cards = useMemo(
    () => cardsOf(listed, kept, { category, userId, dismissed, now }),
    [listed, kept, category, userId, dismissed, now],
  )
  const drawn = useRef(cards)
  useLayoutEffect(() => {
    drawn.current = cards
  })

  const change = useCallback(
    (id: Id, part: Partial<KeptCard>) =>
      setKept(all => all.map(card => (card.intent.id === id ? { ...card, ...part } : card))),
    [],
  )
  const put = useCallback((id: Id, isJoining: boolean) => {
    const place = drawn.current.findIndex(card => card.id === id)
    const intent = drawn.current[place]
    if (!intent) return
    setKept(all => {
      const others = all.filter(card => card.intent.id !== id)
      return [...others, { intent, place, isJoining, isGone: false }].sort((a, b) => a.place - b.place)
    })
  }, [])
  const keep = useCallback(
    (id: Id) => {
      put(id, true)
      return () => {
        change(id, { isJoining: false })
        refetch() // a refusal means that the list is out of date
      }
    },
    [put, change, refetch],
  )

  useEffect(() => {
    for (const { id } of cards) {
      const isKept = kept.some(({ intent }) => intent.id === id)
      if (!isKept && outgoingFor(id)?.status === 'pending') put(id, false)
    }
  }, [cards, kept, outgoingFor, put])

  const intents = answer?.intents
  // biome-ignore lint/correctness/useExhaustiveDependencies: for each list, not for each card
  useEffect(() => {
    if (!intents) return
    let isNewest = true
    for (const { intent } of kept) {
      const { id, starts_at } = intent
      const note = (news: Partial<KeptCard>) => {
        if (!isNewest) return
        if (news.intent && news.intent.starts_at !== starts_at) void refresh() // the request ends with it
        change(id, news)
      }
      const found = intents.find(one => one.id === id)
      if (found) note({ intent: found, isGone: false })
      else void readMissing(intent).then(note)
    }
    return () => {
      isNewest = false
    }
  }, [intents])

  return {
    cards,
    isGone: useCallback((id: Id) => kept.some(card => card.isGone && card.intent.id === id), [kept]),
    /** From the press on. Gives what ends the way in, whatever came of it. */
    keep,
  }
}
