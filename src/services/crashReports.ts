import { wrapErrorHandler } from '../platform/log'
import { loadCrashReporter, type NativeCrash } from '../platform/ownModules'
import { storage } from '../platform/storage'
import { log } from './log'
import { parseJson } from './parseJson'
import { sanitizeKnownSecrets, sanitizeText } from './redact'

/** One crash, as it is stored and sent. */
export interface CrashRecord {
  name: string | null
  message: string
  stack: string | null
  /** The route with its ids left out. */
  screen: string | null
  at: string
}

type Send = (record: CrashRecord) => Promise<unknown>

export const PENDING_CRASH_MAX_AGE_MS = 7 * 24 * 60 * 60 * 1000
export const NATIVE_CRASH_NAMES: Record<string, string> = {
  native: 'NativeCrash',
  java: 'JavaCrash',
  anr: 'AndroidANR',
  ios: 'NativeCrash',
}
const PENDING_CRASH_KEY = 'mevra.pendingCrash'
/** A clock that was set back makes a crash look later than now. */
const CLOCK_SLACK_MS = 60_000
const SAVE_TIMEOUT_MS = 400
const NATIVE_PER_START = 5

const NAME_MAX = 100
const MESSAGE_MAX = 2_000
const STACK_MAX = 12_000
const SCREEN_MAX = 120

const crashLog = log('crash')
let currentScreen: string | null = null

const isText = (value: unknown): value is string => typeof value === 'string' && value !== ''

export function screenOf(path: string | null | undefined): string | null {
  if (!path) return null
  return path
    .replace(/[0-9a-f]{8}(?:-[0-9a-f]{4}){3}-[0-9a-f]{12}/gi, ':id')
    .replace(/\/\d{3,}/g, '/:n')
    .slice(0, SCREEN_MAX)
}

export function setCrashScreen(path: string | null | undefined): void {
  currentScreen = screenOf(path)
}

function messageOf(error: unknown): string {
  if (error === undefined || error === null) return 'unknown error'
  const { message } = Object(error)
  if (isText(message)) return message
  try {
    return String(error)
  } catch {
    return 'unknown error' // a thing without a text form; this must not throw while a crash is handled
  }
}

/** A message may quote what the app was working on, an address with its password for one. */
export function pendingCrash(error: unknown, screen: string | null, now = Date.now()): CrashRecord {
  const { name, stack } = Object(error)
  return {
    name: isText(name) ? name.slice(0, NAME_MAX) : null,
    message: sanitizeText(messageOf(error)).slice(0, MESSAGE_MAX),
    stack: isText(stack) ? sanitizeText(stack).slice(0, STACK_MAX) : null,
    screen: screen && /^[ -~]+$/.test(screen) ? screen.slice(0, SCREEN_MAX) : null,
    at: new Date(now).toISOString(),
  }
}

/** The process is about to end: waits for the storage, but not long. */
export async function saveFatalCrash(error: unknown): Promise<void> {
  const record = JSON.stringify(pendingCrash(error, currentScreen))
  const saved = storage.set(PENDING_CRASH_KEY, record).catch(() => undefined)
  await Promise.race([saved, new Promise(resolve => setTimeout(resolve, SAVE_TIMEOUT_MS))])
}

const isRecent = (at: number, now: number) =>
  now - at <= PENDING_CRASH_MAX_AGE_MS && at - now <= CLOCK_SLACK_MS

export function readPendingCrash(text: string | null, now = Date.now()): CrashRecord | null {
  const record = parseJson(text) as CrashRecord | null
  if (typeof record?.message !== 'string' || typeof record.at !== 'string') return null
  return isRecent(Date.parse(record.at), now) ? record : null
}

export async function sendPendingCrash(send: Send): Promise<void> {
  try {
    const record = readPendingCrash(await storage.get(PENDING_CRASH_KEY))
    if (record) await send(record)
    await storage.remove(PENDING_CRASH_KEY)
    if (record) crashLog.info('crash report sent')
  } catch (error) {
    crashLog.warn('crash report not sent', { message: messageOf(error) })
  }
}

/** The newest few, oldest first. */
export function nativeCrashesToSend(
  entries: (NativeCrash | null | undefined)[],
  now = Date.now(),
  max = NATIVE_PER_START,
): CrashRecord[] {
  return entries
    .filter(entry => entry !== null && entry !== undefined)
    .filter(entry => Object.hasOwn(NATIVE_CRASH_NAMES, entry.kind))
    .filter(entry => Number.isFinite(entry.at) && isRecent(entry.at, now))
    .sort((a, b) => a.at - b.at)
    .slice(-max)
    .map(({ kind, at, message, stack }) => ({
      name: NATIVE_CRASH_NAMES[kind]!,
      message: isText(message) ? sanitizeText(message).slice(0, MESSAGE_MAX) : 'native crash',
      stack: isText(stack) ? sanitizeKnownSecrets(stack).slice(0, STACK_MAX) : null,
      screen: null,
      at: new Date(at).toISOString(),
    }))
}

export async function sendNativeCrashes(send: Send): Promise<void> {
  try {
    const reporter = loadCrashReporter()
    const entries = (await reporter?.pendingCrashes()) ?? []
    if (!reporter || entries.length === 0) return
    for (const record of nativeCrashesToSend(entries)) await send(record)
    // those that were too old, unknown or too many are done with as well
    const times = entries.map(entry => entry?.at).filter(at => Number.isFinite(at))
    await reporter.acknowledge(Math.max(0, ...times))
    crashLog.info('native crash reports sent', { count: entries.length })
  } catch (error) {
    crashLog.warn('native crash reports not sent', { message: messageOf(error) })
  }
}

function logUnhandled(error: unknown, fatal: boolean): void {
  const { message, stack } = pendingCrash(error, null)
  log('app')[fatal ? 'fatal' : 'error'](`unhandled error: ${message}`, { stack })
}

/** A crash to its user, although the app goes on. */
export function reportFailedScreen(error: unknown): void {
  logUnhandled(error, true)
  saveFatalCrash(error).catch(() => undefined)
}

/** Once, before anything else can fail. */
export function installCrashLogging(): void {
  wrapErrorHandler(previous => (error, fatal) => {
    logUnhandled(error, fatal)
    if (!fatal) return previous(error, fatal)
    saveFatalCrash(error)
      .catch(() => undefined)
      .then(() => previous(error, fatal))
  })
}

export function installNativeCrashCapture(): void {
  try {
    loadCrashReporter()?.install()
  } catch {
    // without it only native crashes go unreported
  }
}
