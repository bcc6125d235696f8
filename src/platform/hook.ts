import { expo } from '../../app.json'
import type { AdapterState } from './bluetooth'
import { isDevelopment } from './build'
import type { Contact } from './contacts'
import type { GoogleResult } from './googleSignIn'
import type { PreferredLocale } from './locale'
import type { Address, Fix } from './location'
import type { Tap } from './notifications'
import type { Permission, Stop } from './once'
import type { NativeCrash } from './ownModules'

/** A permission; `answer` is what the user says when asked. */
export interface Grant extends Permission {
  answer: boolean
}

/** What a browser takes for the phone's own state. Null stands for the browser's. */
export interface Settings {
  /** The loaders that give null. */
  build: { lacks: Part[] }
  device: {
    apiLevel: number | null
    brand: string | null
    manufacturer: string | null
    model: string | null
    isReal: boolean
  }
  app: {
    version: string
    packageName: string | null
    buildNumber: string | null
    installReferrer: string | null
  }
  locale: { locales: PreferredLocale[] | null; timeZone: string | null }
  appState: { state: 'active' | 'inactive' | 'background' | null }
  /** `applies` false: a restart does not bring the new direction. */
  direction: { rightToLeft: boolean; applies: boolean }
  accessibility: { reduceMotion: boolean | null; screenReader: boolean }
  haptics: Record<never, never>
  /** `answers` are used up in turn; then every attempt succeeds. */
  localAuth: { hardware: boolean; enrolled: boolean; level: number; answers: string[] }
  screenCapture: { blocked: string[] }
  speech: { available: boolean; recording: boolean; granted: boolean; microphone: boolean }
  googleSignIn: { answer: GoogleResult }
  share: { fails: boolean }
  /** The schemes that some app opens. */
  links: { opens: string[] }
  network: { connected: boolean | null; internetReachable: boolean | null; type: string }
  notifications: { permission: Grant; token: string; launchTap: Tap | null }
  /** Without a fix the phone goes on searching. */
  location: { permission: Grant; fix: Fix | null; address: Address | null }
  contacts: { permission: Grant; people: Contact[] }
  camera: { camera: Grant; microphone: Grant }
  mediaLibrary: { permission: Grant; limited: boolean; assets: LibraryPicture[] }
  mediaPicker: { permission: Grant }
  audio: Record<never, never>
  sensors: { granted: boolean }
  bluetooth: { granted: boolean; state: AdapterState; advertising: string }
  /** `blank` draws without the network, `real` takes the style that the app asks for. */
  vectorMap: { style: 'blank' | 'real' }
  ownModules: { crashes: NativeCrash[] }
}

interface LibraryPicture {
  id: string
  kind: 'photo' | 'video'
  thumbnail: string
  /** Where the file itself is; else the thumbnail is all there is. */
  file?: string
  width: number
  height: number
  durationMs: number | null
  fileName: string | null
}

export type Part =
  | 'application'
  | 'audio'
  | 'audioCompress'
  | 'bluetooth'
  | 'camera'
  | 'clipboard'
  | 'contacts'
  | 'crashReporter'
  | 'digest'
  | 'files'
  | 'googleSignIn'
  | 'haptics'
  | 'localAuth'
  | 'mediaLibrary'
  | 'network'
  | 'notifications'
  | 'screenCapture'
  | 'sensors'
  | 'sharing'
  | 'speech'
  | 'vectorMap'
  | 'video'
  | 'videoTrim'

export type Facility = keyof Settings
export type Changes = { [F in Facility]?: Partial<Settings[F]> }

export interface Call {
  facility: Facility
  op: string
  args: unknown[]
}

export interface PlatformHook {
  get<F extends Facility>(facility: F): Settings[F]
  /** Listeners of the facility hear of it. */
  set<F extends Facility>(facility: F, change: Partial<Settings[F]>): void
  emit(facility: Facility, event: string, ...args: unknown[]): void
  /** What the app asked for, in order, also before a restart. A test may empty it. */
  calls: Call[]
}

declare global {
  var __platform: PlatformHook
  var __platformPreset: Changes | undefined
}

const unasked: Grant = { granted: false, canAskAgain: true, answer: true }
const granted: Grant = { ...unasked, granted: true }

const startValues: Settings = {
  build: { lacks: ['bluetooth', 'crashReporter', 'googleSignIn', 'mediaLibrary', 'videoTrim'] },
  device: { apiLevel: 34, brand: 'google', manufacturer: 'Google', model: 'Pixel 8', isReal: true },
  app: {
    version: expo.version,
    packageName: expo.android.package,
    buildNumber: '1',
    installReferrer: null,
  },
  locale: { locales: null, timeZone: null },
  appState: { state: null },
  direction: { rightToLeft: false, applies: true },
  accessibility: { reduceMotion: null, screenReader: false },
  haptics: {},
  localAuth: { hardware: true, enrolled: true, level: 3, answers: [] },
  screenCapture: { blocked: [] },
  speech: { available: true, recording: true, granted: true, microphone: __DEV__ },
  googleSignIn: { answer: { type: 'success', idToken: 'test-google-id-token' } },
  share: { fails: false },
  links: { opens: ['https', 'http', 'tel', 'sms', 'mailto'] },
  network: { connected: null, internetReachable: null, type: 'WIFI' },
  notifications: { permission: unasked, token: 'test-push-token', launchTap: null },
  location: {
    permission: unasked,
    fix: { lat: 32.0804, lng: 34.7805, accuracy: 12, timestamp: null, mocked: false },
    address: {
      street: 'Dizengoff Street',
      district: null,
      name: null,
      streetNumber: '50',
      city: 'Tel Aviv-Yafo',
      subregion: null,
      isoCountryCode: 'IL',
    },
  },
  contacts: { permission: unasked, people: [] },
  camera: { camera: unasked, microphone: unasked },
  mediaLibrary: { permission: unasked, limited: false, assets: [] },
  mediaPicker: { permission: granted },
  audio: {},
  sensors: { granted: true },
  bluetooth: { granted: true, state: 'PoweredOn', advertising: 'advertising' },
  vectorMap: { style: __DEV__ ? 'real' : 'blank' },
  ownModules: { crashes: [] },
}

/** Beside the app's own keys in localStorage, which never see it. */
export const HOOK_PREFIX = 'platform-hook:'
const CHANGES_KEY = `${HOOK_PREFIX}changes`
const CALLS_KEY = `${HOOK_PREFIX}calls`

/** A phone keeps its settings when the app starts anew, so what was set since the start outlives a reload. */
const changes: Changes = isDevelopment ? read(localStorage, CHANGES_KEY, {}) : {}
const preset: Changes = (isDevelopment && globalThis.__platformPreset) || {}

const listeners = new Map<string, Set<(...args: never[]) => void>>()

function read<T>(storage: Storage, key: string, otherwise: T): T {
  return JSON.parse(storage.getItem(key) ?? 'null') ?? otherwise
}

export function settingsOf<F extends Facility>(facility: F): Settings[F] {
  return { ...startValues[facility], ...preset[facility], ...changes[facility] }
}

export function setSettings<F extends Facility>(facility: F, change: Partial<Settings[F]>): void {
  Object.assign(changes, { [facility]: { ...changes[facility], ...change } })
  if (isDevelopment) localStorage.setItem(CHANGES_KEY, JSON.stringify(changes))
  tell(`${facility} settings`)
}

export function onSettings(facility: Facility, changed: () => void): Stop {
  return listen(`${facility} settings`, changed)
}

/** Hears what a test emits. */
export function onEmit(facility: Facility, event: string, heard: (...args: never[]) => void): Stop {
  return listen(`${facility}.${event}`, heard)
}

export function record(facility: Facility, op: string, ...args: unknown[]): void {
  if (isDevelopment) globalThis.__platform.calls.push({ facility, op, args })
}

export function lacks(part: Part): boolean {
  return settingsOf('build').lacks.includes(part)
}

type GrantOf<F extends Facility> = {
  [K in keyof Settings[F]]: Settings[F][K] extends Grant ? K : never
}[keyof Settings[F]]

export function grantOf<F extends Facility>(facility: F, key: GrantOf<F>): Permission {
  const { granted, canAskAgain } = settingsOf(facility)[key] as Grant
  return { granted, canAskAgain }
}

/** The system's question: asks only who may still be asked, and keeps the answer. */
export function askGrant<F extends Facility>(facility: F, key: GrantOf<F>): Permission {
  const grant = settingsOf(facility)[key] as Grant
  if (!grant.granted && grant.canAskAgain) {
    setSettings(facility, { [key]: { ...grant, granted: grant.answer } } as Partial<Settings[F]>)
  }
  return grantOf(facility, key)
}

function listen(name: string, listener: (...args: never[]) => void): Stop {
  const entry = (...args: never[]) => listener(...args) // the same function may listen twice
  const heard = listeners.get(name) ?? new Set()
  listeners.set(name, heard.add(entry))
  return () => {
    heard.delete(entry)
  }
}

function tell(name: string, ...args: unknown[]): void {
  for (const listener of [...(listeners.get(name) ?? [])]) listener(...(args as never[]))
}

if (isDevelopment) {
  globalThis.__platform = {
    get: settingsOf,
    set: setSettings,
    emit: (facility, event, ...args) => tell(`${facility}.${event}`, ...args),
    calls: read(sessionStorage, CALLS_KEY, []),
  }
  // a test that restarts the app still wants to know what led there
  window.addEventListener('pagehide', () =>
    sessionStorage.setItem(CALLS_KEY, JSON.stringify(globalThis.__platform.calls)),
  )
}
