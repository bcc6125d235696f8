import { appState, onAppState } from '../../platform/appState'
import type { Id } from '../../services/records/common'
import type { JoinRequest } from '../../services/records/joining'
import { createStore } from '../../services/store'
import { isRecent, rememberDeviceFix, resolveFallback } from '../fallback'
import { type LocationFix, type LocationResult, readFix } from '../position'
import { watchFixes } from '../watchFixes'
import {
  deriveMeetup,
  type GpsAction,
  gpsReducer,
  initialGpsState,
  type MeetupSpot,
  nextDeadline,
  ON_DEMAND,
  type SamplingPolicy,
  samplingFor,
} from './gpsPhases'

/** How old a fix may be that `locate` gives again; while browsing the phone decides. */
const REUSE_MS = { on_demand: 0, watch: 30_000, off: 60_000 }
/** A timer may fire a little early. */
const SLACK_MS = 50

type Watching = Extract<SamplingPolicy, { mode: 'watch' }>

/** Follows a user to the next accepted meetup, and lets the GPS rest before and after. */
export function createGpsLifecycle() {
  const state = createStore(initialGpsState(Date.now()))
  let requests: JoinRequest[] = []
  let spots: Readonly<Record<Id, MeetupSpot>> = {}
  let lastFix: LocationFix | null = null
  let running = false
  let isLookedAt = false
  let timer: ReturnType<typeof setTimeout> | undefined
  let watch: { policy: Watching; stop(): void } | null = null

  function dispatch(action: GpsAction): void {
    const before = state.get()
    const after = gpsReducer(before, action)
    if (after === before) return
    state.set(after)
    if (before.meetup && !after.meetup) followNext() // one ended, and another may wait
    arrange()
  }

  function followNext(): void {
    const now = Date.now()
    dispatch({ type: 'meetup', meetup: deriveMeetup(requests, id => spots[id], now), now })
  }

  function tick(): void {
    dispatch({ type: 'tick', now: Date.now() })
  }

  /** The timer and the watch that the present state wants. */
  function arrange(): void {
    clearTimeout(timer)
    const deadline = running ? nextDeadline(state.get()) : null
    if (deadline !== null) timer = setTimeout(tick, Math.max(0, deadline - Date.now()) + SLACK_MS)

    const sampling = samplingFor(state.get())
    const wanted = running && isLookedAt && sampling.mode === 'watch' ? sampling : null
    if (wanted === (watch?.policy ?? null)) return
    watch?.stop()
    watch = wanted && { policy: wanted, stop: watchFixes(wanted, take) }
  }

  /** A fix comes more than once, from the watch and as the phone's last one, and proves one thing once. */
  function take(fix: LocationFix): void {
    const isNew = fix.timestamp !== lastFix?.timestamp
    lastFix = fix
    if (isNew) dispatch({ type: 'fix', coords: fix.coords, accuracyM: fix.accuracyM, now: Date.now() })
  }

  return {
    use: state.use,
    get: state.get,

    /** Gives what ends it. */
    start(): () => void {
      running = true
      isLookedAt = appState() === 'active'
      const stop = onAppState(now => {
        isLookedAt = now === 'active'
        if (isLookedAt) tick() // timers may have slept
        arrange()
      })
      arrange()
      return () => {
        stop()
        running = false
        arrange()
      }
    },

    follow(nextRequests: JoinRequest[], nextSpots: Readonly<Record<Id, MeetupSpot>>): void {
      requests = nextRequests
      spots = nextSpots
      followNext()
    },

    async locate(): Promise<LocationResult> {
      const reuseMs = REUSE_MS[samplingFor(state.get()).mode]
      const isGood = reuseMs > 0 && lastFix !== null && isRecent(lastFix.timestamp, reuseMs, Date.now())
      const fix = isGood ? lastFix : await readFix(ON_DEMAND)
      if (!fix) return resolveFallback('no_fix')
      rememberDeviceFix(fix.coords, fix.timestamp)
      take(fix)
      return { coords: fix.coords, source: 'device' }
    },
  }
}
