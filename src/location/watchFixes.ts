import { watchFix } from '../platform/location'
import type { Stop } from '../platform/once'
import { locationGranted, onLocationAllowed } from './permission'
import { type LocationFix, toLocationFix } from './position'

export interface WatchPolicy {
  accuracy: 'balanced' | 'high'
  timeIntervalMs: number
  distanceIntervalM: number
}

interface Listener {
  policy: WatchPolicy
  onFix(fix: LocationFix): void
}

const listeners = new Set<Listener>()
let watch: { policy: WatchPolicy; stop: Stop } | null = null
let changes = Promise.resolve()

/** One that satisfies everybody. */
export function mergeWatch(policies: WatchPolicy[]): WatchPolicy | null {
  if (policies.length === 0) return null
  return {
    accuracy: policies.some(({ accuracy }) => accuracy === 'high') ? 'high' : 'balanced',
    timeIntervalMs: Math.min(...policies.map(({ timeIntervalMs }) => timeIntervalMs)),
    distanceIntervalM: Math.min(...policies.map(({ distanceIntervalM }) => distanceIntervalM)),
  }
}

function sameWatch(a: WatchPolicy | null, b: WatchPolicy | null): boolean {
  return (
    a?.accuracy === b?.accuracy &&
    a?.timeIntervalMs === b?.timeIntervalMs &&
    a?.distanceIntervalM === b?.distanceIntervalM
  )
}

async function applyWatch(): Promise<void> {
  const policy = mergeWatch([...listeners].map(listener => listener.policy))
  if (sameWatch(policy, watch?.policy ?? null)) return
  watch?.stop()
  watch = null
  if (!policy || !(await locationGranted('never'))) return
  const { accuracy, timeIntervalMs: intervalMs, distanceIntervalM: distanceM } = policy
  const stop = await watchFix({ accuracy, intervalMs, distanceM }, fix => {
    const heard = toLocationFix(fix)
    for (const listener of [...listeners]) {
      if (listeners.has(listener)) listener.onFix(heard)
    }
  })
  watch = { policy, stop }
}

/** One after the other: two at once would start two watches and stop one. */
function reconcile(): void {
  changes = changes.then(applyWatch).catch(() => undefined) // the next change tries again
}

/**
 * Every fix until the answered function is called. Never asks for the permission: without it, the fixes begin as soon
 * as the user has given it, here or in the system's settings.
 */
export function watchFixes(policy: WatchPolicy, onFix: (fix: LocationFix) => void): Stop {
  const listener = { policy, onFix }
  listeners.add(listener)
  reconcile()
  const stopWaiting = onLocationAllowed(reconcile)
  return () => {
    stopWaiting()
    if (listeners.delete(listener)) reconcile()
  }
}
