import { isDevelopment } from '../platform/build'
import { storage } from '../platform/storage'
import {
  DEFAULT_API_BASE_URL,
  labEnabled,
  secureUrl,
  setServerOverride,
  TRANSPORT_CTX,
  type TransportContext,
} from './baseUrl'
import { buildSettings } from './buildSettings'
import { parseJson } from './parseJson'
import { createStore } from './store'

/** A test server in place of the one that the build names; null: that one. */
export interface ServerOverride {
  apiUrl: string | null
  wsUrl: string | null
}
export type ServerKind = 'api' | 'ws'
/** A text for the lab screen. */
export type LabNotice = 'lab.saved' | 'lab.savedSignedOut'

const STORED = 'mevra.lab.server'
/** Of earlier versions. */
const RETIRED = ['mevra.lab.ipChecks', 'mevra.lab.ipTrail', 'mevra.lab.ipTrailOn']

/** Nobody may lead an app that is in the users' hands to another server. */
export const LAB_ENABLED = labEnabled(isDevelopment, buildSettings.lab, DEFAULT_API_BASE_URL)
export const NO_OVERRIDE: ServerOverride = { apiUrl: null, wsUrl: null }

export type CheckedUrl =
  { ok: true; url: string; upgraded: boolean } | { ok: false; error: 'invalid' | 'scheme' | 'credentials' }

/** Reads an address as somebody types it: "192.168.1.20:3000". `upgraded`: it was plain and must not be. */
export function checkServerUrl(text: string, kind: ServerKind, context: TransportContext): CheckedUrl {
  const typed = text.trim()
  const hasScheme = /^[a-z][a-z\d+.-]*:\/\//i.test(typed)
  let url: URL
  try {
    url = new URL(hasScheme ? typed : `http://${typed}`)
  } catch {
    return { ok: false, error: 'invalid' }
  }
  const schemes = kind === 'ws' ? /^(https?|wss?):$/ : /^https?:$/
  if (!schemes.test(url.protocol)) return { ok: false, error: 'scheme' }
  if (!url.hostname) return { ok: false, error: 'invalid' }
  if (url.username || url.password) return { ok: false, error: 'credentials' }
  // paths are put behind it, also behind a "?" that nothing follows
  if (/[?#]/.test(url.href)) return { ok: false, error: 'invalid' }
  return { ok: true, ...secureUrl(url.href, context) }
}

export function parseStoredLab(text: string | null, context: TransportContext): ServerOverride {
  const stored = Object(parseJson(text))
  const checked = (value: unknown, kind: ServerKind) => {
    const result = typeof value === 'string' ? checkServerUrl(value, kind, context) : null
    return result?.ok ? result.url : null
  }
  return { apiUrl: checked(stored.api_url, 'api'), wsUrl: checked(stored.ws_url, 'ws') }
}

export function serializeLab({ apiUrl, wsUrl }: ServerOverride): string {
  return JSON.stringify({ api_url: apiUrl, ws_url: wsUrl })
}

interface ServerPair {
  api: string
  ws: string
}
export function serverChanged(current: ServerPair, next: ServerPair): boolean {
  return current.api !== next.api || current.ws !== next.ws
}

/** Asks the socket's server for a sign of life without opening a socket. */
export function socketProbeUrl(wsUrl: string): string {
  return `${wsUrl.replace(/^ws(s?):/i, 'http$1:')}/socket.io/?EIO=4&transport=polling`
}

export type PingVerdict =
  { ok: true; ms: number; status: number } | { ok: false; reason: 'http'; status: number; ms: number }

/** A server that says it is busy can be reached all the same. */
export function pingVerdict(status: number, ms: number, kind: ServerKind): PingVerdict {
  const answers = status === 200 || (kind === 'api' && status === 503)
  return answers ? { ok: true, ms, status } : { ok: false, reason: 'http', status, ms }
}

const server = createStore(NO_OVERRIDE)
const notice = createStore<LabNotice | null>(null)

export const labServer = server.get
export const labNotice = notice.get
export const setLabNotice = notice.set
export const useLabNotice = notice.use

export function subscribeLab(changed: () => void): () => void {
  const stops = [server.subscribe(changed), notice.subscribe(changed)]
  return () => {
    for (const stop of stops) stop()
  }
}

/** At the start, before the first call. Never fails. */
export async function loadStoredLab(): Promise<void> {
  storage.removeMany(RETIRED).catch(() => undefined)
  if (!LAB_ENABLED) return
  const override = parseStoredLab(await storage.get(STORED).catch(() => null), TRANSPORT_CTX)
  server.set(override)
  if (isSet(override)) setServerOverride(override.apiUrl, override.wsUrl)
}

/** In force at once. Never fails: what can't be stored lasts until the app ends. */
export async function saveLab(override: ServerOverride): Promise<void> {
  if (!LAB_ENABLED) return
  setServerOverride(override.apiUrl, override.wsUrl)
  server.set(override)
  const stored = isSet(override) ? storage.set(STORED, serializeLab(override)) : storage.remove(STORED)
  await stored.catch(() => undefined)
}

function isSet({ apiUrl, wsUrl }: ServerOverride): boolean {
  return Boolean(apiUrl || wsUrl)
}
