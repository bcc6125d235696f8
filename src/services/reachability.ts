import { useSyncExternalStore } from 'react'
import { send } from '../platform/http'
import { log } from './log'
import { parseJson } from './parseJson'
import { createStore } from './store'

/** Failures count from the last answer on; `shown` stays true until the server answers. */
export interface ReachabilityState {
  failures: number
  firstFailureAt: number | null
  shown: boolean
}

export const REACHABLE: ReachabilityState = { failures: 0, firstFailureAt: null, shown: false }
export const SHOW_AFTER_MS = 3_000
export const PROBE_EVERY_MS = 3_000
export const PROBE_TIMEOUT_MS = 4_000

export function onFailure(state: ReachabilityState, now: number): ReachabilityState {
  const failures = state.failures + 1
  const firstFailureAt = Math.min(state.firstFailureAt ?? now, now) // the clock may have been set back
  return {
    failures,
    firstFailureAt,
    shown: state.shown || (failures >= 2 && now - firstFailureAt >= SHOW_AFTER_MS),
  }
}

export function onReached(): ReachabilityState {
  return REACHABLE
}

/** Replies of something in front of the server that found nobody behind it. */
export function statusMeansUnreachable(status: number, error: unknown): boolean {
  return status === 502 || status === 504 || (status === 503 && error === 'service_unavailable')
}

export function shouldProbe(state: ReachabilityState): boolean {
  return state.failures > 0
}

const logger = log('reachability')
const reachability = createStore(REACHABLE)
let probeBase = () => ''
let timer: ReturnType<typeof setTimeout> | undefined
let probe: Promise<boolean> | null = null
/** Counts the calls that got an answer. */
let answers = 0

function change(next: ReachabilityState): void {
  const { shown } = reachability.get()
  if (next.shown && !shown) logger.warn('server unreachable: showing the no-connection screen')
  if (!next.shown && shown) logger.info('server reachable again')
  reachability.set(next)
  if (!shouldProbe(next)) {
    clearTimeout(timer)
    timer = undefined
  } else if (timer === undefined && !probe) {
    timer = setTimeout(() => {
      timer = undefined
      void probeNow()
    }, PROBE_EVERY_MS)
  }
}

/** A function, since the address changes with the test server. */
export function setProbeBase(base: () => string): void {
  probeBase = base
}

export function noteServerFailure(): void {
  change(onFailure(reachability.get(), Date.now()))
}

export function noteServerReached(): void {
  answers += 1
  if (shouldProbe(reachability.get())) change(onReached())
}

async function serverAnswers(base: string): Promise<boolean> {
  try {
    const reply = await send({
      url: `${base}/health`,
      method: 'GET',
      headers: { Accept: 'application/json' },
      timeoutMs: PROBE_TIMEOUT_MS,
    })
    return !statusMeansUnreachable(reply.status, Object(parseJson(reply.text)).error)
  } catch {
    return false
  }
}

/**
 * Asks the server for a sign of life; true when it has answered this or anything else. Whoever asks meanwhile gets the
 * same answer.
 */
export function probeNow(): Promise<boolean> {
  const base = probeBase()
  if (!base) return Promise.resolve(false)
  const before = answers
  probe ??= serverAnswers(base).then(answered => {
    probe = null
    change(answered ? onReached() : onFailure(reachability.get(), Date.now()))
    return answered || answers !== before
  })
  return probe
}

const isShown = () => reachability.get().shown

/** Calls back each time the server answers again after a call had no answer. */
export function onServerBack(back: () => void): () => void {
  let wasAway = shouldProbe(reachability.get())
  return reachability.subscribe(() => {
    const isAway = shouldProbe(reachability.get())
    const isBack = wasAway && !isAway
    wasAway = isAway
    if (isBack) back()
  })
}

export function useServerUnreachable(): boolean {
  return useSyncExternalStore(reachability.subscribe, isShown, isShown)
}
