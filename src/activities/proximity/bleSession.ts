import { appState, onAppState } from '../../platform/appState'
import {
  type AdapterState,
  type BleScanner,
  loadAdvertiser,
  loadBleScanner,
  requestPermissions,
} from '../../platform/bluetooth'
import { randomBytes } from '../../platform/crypto'
import { device } from '../../platform/device'
import { log } from '../../services/log'
import { numberedRuns } from '../../services/numberedRuns'
import type { BleSighting } from '../../services/records/friends'
import { createStore } from '../../services/store'
import {
  type BleReading,
  BUMP,
  MEET,
  makeToken,
  type SightingLimits,
  serviceUuidToToken,
  sightings,
  TOKEN_BYTES,
  tokenToServiceUuid,
} from './bleTokens'

// Phones of this app that are close to each other hear each other's tokens over Bluetooth. There is one session for
// the whole app: a live meetup holds it for as long as its map is open, others start and stop it.

export type BleFailure =
  | 'no_module'
  | 'permission_denied'
  /** Stopped before it had begun. */
  | 'cancelled'
  | 'powered_off'
  | 'unsupported'
  | 'advertise_failed'
export type BleSessionResult = { available: true } | { available: false; reason: BleFailure }
export type BleStatus = 'idle' | 'starting' | 'on' | BleFailure

export type BleSnapshot =
  { available: true; token: string; seen: BleSighting[] } | { available: false; token: null; seen: [] }

interface Session {
  token: string
  readings: BleReading[]
  startedAt: number
}

const ADAPTER_WAIT_MS = 1500
/** Before that, "nobody is near" would only mean that nobody was heard yet. */
const WARM_UP_MS = 1500
const BUMP_WAIT_MS = 300
const MOST_READINGS = 500
/** Android allows five scans in half a minute. */
const SCAN_AGAIN_MS = 15_000
/** After five to ten minutes, Android ends a scan of all devices without a word. */
const SCAN_ANEW_MS = 4 * 60_000

const UNAVAILABLE: BleSnapshot = { available: false, token: null, seen: [] }
const ADAPTER_FAILURES: Partial<Record<AdapterState, BleFailure>> = {
  Unauthorized: 'permission_denied',
  Unsupported: 'unsupported',
}
const ADVERTISER_FAILURES: Record<string, BleFailure> = {
  unauthorized: 'permission_denied',
  powered_off: 'powered_off',
  unsupported: 'unsupported',
}

const logger = log('ble')

let scanner: BleScanner | null = null
let active: Session | null = null
let starting: Promise<BleSessionResult> | null = null
/** What has to be over before the next start: a late stop would end that too. */
let before: Promise<unknown> = Promise.resolve()
let nextScan: ReturnType<typeof setTimeout> | undefined
const begin = numberedRuns()
const holders = new Set<string>()
const adapter = createStore<AdapterState>('Unknown')
const status = createStore<BleStatus>('idle')

export const useBleStatus = status.use

/** Whether this phone and this build of the app can do it at all. */
export const hasBle = (): boolean => loadScanner() !== null && loadAdvertiser() !== null

/** Asks for the permissions. Never fails. */
export function startBleSession(): Promise<BleSessionResult> {
  if (active) return Promise.resolve({ available: true })
  starting ??= launch()
  return starting
}

/** Does nothing while somebody holds the session. */
export async function stopBleSession(): Promise<void> {
  if (holders.size === 0) await end('idle')
}

/**
 * Starts the session, and keeps it until the same key releases it. Meanwhile it also comes back by itself when
 * Bluetooth was off and is switched on: `useBleStatus` tells.
 */
export function holdBleSession(key: string): Promise<BleSessionResult> {
  holders.add(key)
  return startBleSession()
}

export async function releaseBleSession(key: string): Promise<void> {
  if (holders.delete(key)) await stopBleSession()
}

/** Who stands together with the user now. */
export function meetSnapshot(): BleSnapshot {
  return snapshot(MEET)
}

/** Whose phone touches this one. Without a session it starts one, for the next time. Never fails. */
export async function bleSnapshot(waitMs = BUMP_WAIT_MS): Promise<BleSnapshot> {
  if (!active) {
    void startBleSession()
    return UNAVAILABLE
  }
  await new Promise(resolve => setTimeout(resolve, waitMs))
  return snapshot(BUMP)
}

function snapshot(limits: SightingLimits): BleSnapshot {
  const now = Date.now()
  if (!active || now - active.startedAt < WARM_UP_MS) return UNAVAILABLE
  const { token, readings } = active
  return { available: true, token, seen: sightings(readings, token, now, limits) }
}

function launch(): Promise<BleSessionResult> {
  const isWanted = begin()
  if (status.get() !== 'on') status.set('starting') // it is `on` when the user is only back from another app
  const run = before
    .then(() => start(isWanted))
    .catch(async (error: Error): Promise<BleFailure> => {
      logger.warn('BLE session failed: GPS proximity', { err: error.message })
      active = null
      await silence()
      return 'advertise_failed'
    })
    .then((failure): BleSessionResult => {
      if (failure) logger.info('BLE off for this bump screen: GPS proximity', { reason: failure })
      else logger.info('BLE advertising + scanning for bumps')
      if (starting === run) {
        starting = null
        status.set(failure ?? 'on')
      }
      return failure ? { available: false, reason: failure } : { available: true }
    })
  before = run
  return run
}

/** Gives what stands in its way. */
async function start(isWanted: () => boolean): Promise<BleFailure | null> {
  if (!isWanted()) return 'cancelled'
  const ears = loadScanner()
  const voice = loadAdvertiser()
  if (!ears || !voice) return 'no_module'
  if (!(await requestPermissions(androidBlePermissions(device.apiLevel)))) return 'permission_denied'
  if (!isWanted()) return 'cancelled'
  await adapterSettled()
  if (!isWanted()) return 'cancelled'
  const off = adapterFailure()
  if (off) return off

  const token = makeToken(randomBytes(TOKEN_BYTES))
  const answer = await voice.start(tokenToServiceUuid(token))
  // Bluetooth may have been switched off meanwhile, which nobody would tell again
  const failure = isWanted()
    ? answer === 'advertising'
      ? adapterFailure()
      : (ADVERTISER_FAILURES[answer] ?? 'advertise_failed')
    : 'cancelled'
  if (failure) {
    await silence()
    return failure
  }
  active = { token, readings: [], startedAt: Date.now() }
  if (appState() === 'active') scan(ears, active)
  else void pause() // it begins anew when the user is back
  return null
}

export function androidBlePermissions(apiLevel: number | null): string[] {
  return (apiLevel ?? 31) >= 31
    ? ['BLUETOOTH_SCAN', 'BLUETOOTH_ADVERTISE', 'BLUETOOTH_CONNECT'].map(name => `android.permission.${name}`)
    : ['android.permission.ACCESS_FINE_LOCATION']
}

/** Again and again: a session whose scan has ended would seem to run and hear nobody. */
function scan(ears: BleScanner, session: Session): void {
  const againIn = (ms: number) => {
    clearTimeout(nextScan)
    nextScan = setTimeout(scan, ms, ears, session)
  }
  againIn(SCAN_ANEW_MS)
  ears.start((error, advert) => {
    if (session !== active) return
    if (error) {
      logger.warn('BLE scan error', { err: error.message })
      againIn(SCAN_AGAIN_MS)
      return
    }
    const at = Date.now()
    for (const uuid of advert?.serviceUuids ?? []) {
      const token = serviceUuidToToken(uuid)
      if (token) session.readings.push({ token, rssi: advert!.rssi, at })
    }
    if (session.readings.length > MOST_READINGS) {
      session.readings = session.readings.filter(reading => at - reading.at <= MEET.maxAgeMs)
    }
  })
}

// behind another app nobody learns who was heard: timers stand still there
onAppState(state => {
  if (!active) return
  if (state === 'active') {
    active = null // what it has heard is old, and Bluetooth may serve others by now
    void startBleSession()
  } else {
    void pause()
  }
})

async function end(why: BleStatus): Promise<void> {
  if (!active && !starting) return
  begin()
  active = null
  starting = null
  status.set(why)
  await pause()
}

/** Silence that the next start waits for. */
async function pause(): Promise<void> {
  const silent = silence()
  before = Promise.all([before, silent])
  await silent
}

/** Never fails. */
async function silence(): Promise<void> {
  clearTimeout(nextScan)
  await Promise.allSettled(
    [async () => scanner?.stop(), async () => loadAdvertiser()?.stop()].map(stop => stop()),
  )
}

function loadScanner(): BleScanner | null {
  if (!scanner) {
    scanner = loadBleScanner()
    scanner?.onState(adapterChanged)
  }
  return scanner
}

function adapterChanged(state: AdapterState): void {
  adapter.set(state)
  if (state !== 'PoweredOn') {
    if (active) void end('powered_off') // the phone has ended both, and would not tell
  } else if (holders.size > 0 && status.get() === 'powered_off') {
    void startBleSession()
  }
}

const isSettled = () => adapter.get() !== 'Unknown' && adapter.get() !== 'Resetting'

async function adapterSettled(): Promise<void> {
  if (isSettled()) return
  await new Promise<void>(resolve => {
    const finish = () => {
      clearTimeout(timer)
      stop()
      resolve()
    }
    const timer = setTimeout(finish, ADAPTER_WAIT_MS)
    const stop = adapter.subscribe(() => {
      if (isSettled()) finish()
    })
  })
}

function adapterFailure(): BleFailure | null {
  const state = adapter.get()
  return state === 'PoweredOn' ? null : (ADAPTER_FAILURES[state] ?? 'powered_off')
}
