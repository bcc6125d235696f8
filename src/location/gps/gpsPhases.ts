import type { Id, Point } from '../../services/records/common'
import type { JoinRequest } from '../../services/records/joining'
import { arrivalDistanceM } from '../distance'
import type { ReadPolicy } from '../position'
import type { WatchPolicy } from '../watchFixes'

/** `completed` lasts a moment: the meetup that was followed is over. */
export type GpsPhase = 'browsing' | 'en_route' | 'arrived' | 'completed'

export interface MeetupSpot extends Point {
  expiresAt: number
}

export interface GpsMeetup {
  intentId: Id
  /** Null while this phone hasn't been told where it is. */
  spot: MeetupSpot | null
  endsAt: number
}

export interface GpsState {
  phase: GpsPhase
  meetup: GpsMeetup | null
  /** Fixes in a row at the spot. */
  nearCount: number
  distanceM: number | null
  /** When the phase began. */
  since: number
}

export type GpsAction =
  | { type: 'meetup'; meetup: GpsMeetup | null; now: number }
  | { type: 'fix'; coords: Point; accuracyM: number | null; now: number }
  | { type: 'tick'; now: number }

export type SamplingPolicy =
  ({ mode: 'on_demand' } & ReadPolicy) | ({ mode: 'watch' } & WatchPolicy) | { mode: 'off' }

const ARRIVAL_RADIUS_M = 75
const ARRIVAL_MAX_ACCURACY_M = 100
const ARRIVAL_CONFIRMATIONS = 2
const OVERRUN_MS = 30 * 60_000
const COMPLETED_MS = 3000
/** An accepted request lasts as long as the chat, which stays open after the activity. */
const CHAT_GRACE_MS = 12 * 60 * 60_000

export const ON_DEMAND = { mode: 'on_demand', accuracy: 'balanced', maxAgeMs: 60_000 } as const
const SAMPLING: Record<GpsPhase, SamplingPolicy> = {
  browsing: ON_DEMAND,
  en_route: { mode: 'watch', accuracy: 'high', timeIntervalMs: 10_000, distanceIntervalM: 15 },
  arrived: { mode: 'off' },
  completed: { mode: 'off' },
}

export function samplingFor({ phase, meetup }: GpsState): SamplingPolicy {
  const hasNowhereToArrive = phase === 'en_route' && !meetup?.spot
  return hasNowhereToArrive ? ON_DEMAND : SAMPLING[phase]
}

export function initialGpsState(now: number): GpsState {
  return { phase: 'browsing', meetup: null, nearCount: 0, distanceM: null, since: now }
}

const isOver = ({ endsAt }: GpsMeetup, now: number) => now >= endsAt + OVERRUN_MS

/** The accepted meetup that ends first. */
export function deriveMeetup(
  requests: JoinRequest[],
  spotOf: (intentId: Id) => MeetupSpot | undefined,
  now: number,
): GpsMeetup | null {
  let first: GpsMeetup | null = null
  for (const { status, intent_id: intentId, expires_at } of requests) {
    const endsAt = Date.parse(expires_at) - CHAT_GRACE_MS
    if (status !== 'accepted' || !Number.isFinite(endsAt)) continue
    const meetup = { intentId, spot: spotOf(intentId) ?? null, endsAt }
    if (!isOver(meetup, now) && (!first || endsAt < first.endsAt)) first = meetup
  }
  return first
}

function sameMeetup(a: GpsMeetup, b: GpsMeetup): boolean {
  return (
    a.intentId === b.intentId &&
    a.endsAt === b.endsAt &&
    a.spot?.lat === b.spot?.lat &&
    a.spot?.lng === b.spot?.lng
  )
}

/** Answers the very same state when nothing changes. */
export function gpsReducer(state: GpsState, action: GpsAction): GpsState {
  const { now } = action
  const completed: GpsState = { ...initialGpsState(now), phase: 'completed' }
  const { phase, meetup } = state

  if (action.type === 'meetup') {
    const next = action.meetup && !isOver(action.meetup, now) ? action.meetup : null
    if (!next) return meetup ? completed : state
    if (meetup?.intentId !== next.intentId)
      return { ...initialGpsState(now), phase: 'en_route', meetup: next }
    return sameMeetup(meetup, next) ? state : { ...state, meetup: next }
  }

  if (meetup && isOver(meetup, now)) return completed
  if (action.type === 'tick') {
    const isDone = phase === 'completed' && now - state.since >= COMPLETED_MS
    return isDone ? { ...state, phase: 'browsing', since: now } : state
  }

  if (phase !== 'en_route' || !meetup?.spot) return state
  const distanceM = arrivalDistanceM(action.coords, meetup.spot)
  const { accuracyM } = action
  // too rough a fix proves nothing, neither that the user is there nor that they have left
  if (accuracyM !== null && !(accuracyM <= ARRIVAL_MAX_ACCURACY_M)) return { ...state, distanceM }
  const nearCount = distanceM <= ARRIVAL_RADIUS_M ? state.nearCount + 1 : 0
  const hasArrived = nearCount >= ARRIVAL_CONFIRMATIONS
  return { ...state, distanceM, nearCount, ...(hasArrived && { phase: 'arrived', since: now }) }
}

/** When time alone changes the state. */
export function nextDeadline({ phase, meetup, since }: GpsState): number | null {
  if (phase === 'completed') return since + COMPLETED_MS
  return meetup && meetup.endsAt + OVERRUN_MS
}
