import { t } from '../i18n/i18n'
import { appState, type Foreground, onAppState } from '../platform/appState'
import { loadLocalAuth, type OwnerResult } from '../platform/localAuth'
import type { Stop } from '../platform/once'
import { getSecureItem, setSecureItem } from '../platform/secureStorage'
import { storage } from '../platform/storage'
import { parseJson } from '../services/parseJson'
import { createStore } from '../services/store'
import { showPopup } from '../ui/popups'

const APP_LOCK_STORAGE_KEY = 'mevra.appLock'
const SIGN_OUT_AFTER_ATTEMPTS = 3

/** How long the app may be away before it locks, in seconds. */
export const LOCK_AFTER_OPTIONS = [0, 60, 300, 900] as const
export type LockAfter = (typeof LOCK_AFTER_OPTIONS)[number]
const LOCK_AFTER_KEYS = { 0: 'now', 60: 'm1', 300: 'm5', 900: 'm15' } as const

/** The key of its text in `appLock.after`. */
export function lockAfterKey(seconds: LockAfter): (typeof LOCK_AFTER_KEYS)[LockAfter] {
  return LOCK_AFTER_KEYS[seconds]
}

/** It belongs to the phone: whoever signs in next finds it as it was. */
export interface AppLockPrefs {
  enabled: boolean
  lockAfterSeconds: LockAfter
}

export function parseAppLockPrefs(text: string | null): AppLockPrefs {
  const { enabled, lockAfterSeconds } = Object(parseJson(text))
  return {
    enabled: enabled === true,
    lockAfterSeconds: LOCK_AFTER_OPTIONS.find(seconds => seconds === lockAfterSeconds) ?? 60,
  }
}

/** Whether the app locks on its return; `leftAt` is null when it has not been away. */
export function shouldLock(prefs: AppLockPrefs, leftAt: number | null, now: number): boolean {
  if (!prefs.enabled || leftAt === null) return false
  const awayMs = now - leftAt
  return awayMs < 0 || awayMs >= prefs.lockAfterSeconds * 1000 // less than nothing: the clock was set back
}

export function offersSignOut(failures: number): boolean {
  return failures >= SIGN_OUT_AFTER_ATTEMPTS
}

export type OwnerAuthResult = 'success' | 'failed' | 'interrupted' | 'unavailable'

/** Null: the phone could not even ask. */
export function classifyAuthResult(answer: OwnerResult | null): OwnerAuthResult {
  if (answer?.success) return 'success'
  switch (answer?.error) {
    case 'system_cancel':
    case 'app_cancel':
      return 'interrupted'
    case 'not_enrolled':
    case 'passcode_not_set':
      return 'unavailable'
    default:
      return 'failed'
  }
}

export interface AppLockState {
  prefs: AppLockPrefs
  locked: boolean
  /** The app is not in front: its content is hidden from the list of recent apps. */
  shielded: boolean
  /** Since the lock began. */
  failures: number
  /** The phone is asking for its owner. */
  prompting: boolean
}

const appLock = createStore<AppLockState>({
  prefs: parseAppLockPrefs(null),
  locked: false,
  shielded: false,
  failures: 0,
  prompting: false,
})
/** When the app went to the background; null: it didn't, or its owner has been there since. */
let leftAt: number | null = null
/** The phone is to ask by itself as soon as the app is in front. */
let wantsPrompt = false

export const useAppLock = appLock.use
export const appLockState = appLock.get

function change(part: Partial<AppLockState>): void {
  appLock.set({ ...appLock.get(), ...part })
}

async function readStoredChoice(): Promise<string | null> {
  const kept = await getSecureItem(APP_LOCK_STORAGE_KEY)
  if (kept !== null) return kept
  const plain = await storage.get(APP_LOCK_STORAGE_KEY) // older versions kept it here, unencrypted
  if (plain !== null) {
    await setSecureItem(APP_LOCK_STORAGE_KEY, plain)
      .then(() => storage.remove(APP_LOCK_STORAGE_KEY))
      .catch(() => undefined) // the next start tries again
  }
  return plain
}

/** Before anything is drawn: an app that is opened afresh starts locked. */
export async function loadStoredAppLock(): Promise<void> {
  const prefs = parseAppLockPrefs(await readStoredChoice().catch(() => null))
  const locked = prefs.enabled && loadLocalAuth() !== null
  wantsPrompt = locked
  change({ prefs, locked, failures: 0 })
}

/** Rejects when the phone can't keep the choice; the old one then still holds. */
export async function saveAppLockPrefs(part: Partial<AppLockPrefs>): Promise<void> {
  const prefs = { ...appLock.get().prefs, ...part }
  await setSecureItem(APP_LOCK_STORAGE_KEY, JSON.stringify(prefs))
  change({ prefs })
  if (!prefs.enabled) releaseAppLock()
}

export function releaseAppLock(): void {
  leftAt = null
  wantsPrompt = false
  change({ locked: false, shielded: false, failures: 0 })
}

/** Also not before the app is in front again: only then is it known whether it locks. */
export function whenUnlocked(): Promise<void> {
  return new Promise(resolve => {
    const look = () => {
      const { locked, shielded } = appLock.get()
      if (locked || shielded) return
      stop()
      resolve()
    }
    const stop = appLock.subscribe(look)
    look()
  })
}

export type LockAvailability = 'ok' | 'not_secured' | 'no_module'

/** Whether the phone can ask for its owner at all. */
export async function checkLockAvailability(): Promise<LockAvailability> {
  const localAuth = loadLocalAuth()
  if (!localAuth) return 'no_module'
  try {
    const [hardware, enrolled, level] = await Promise.all([
      localAuth.hasHardware(),
      localAuth.isEnrolled(),
      localAuth.securityLevel(),
    ])
    return (hardware && enrolled) || level >= 1 ? 'ok' : 'not_secured'
  } catch {
    return 'ok' // no answer doesn't mean no lock: the prompt will show
  }
}

/** One question at a time: a second one is "interrupted" at once. */
export async function authenticateOwner(texts: { prompt: string; cancel: string }): Promise<OwnerAuthResult> {
  const localAuth = loadLocalAuth()
  if (!localAuth) return 'unavailable'
  if (appLock.get().prompting) return 'interrupted'
  change({ prompting: true })
  const answer = await localAuth.authenticate(texts).catch(() => null)
  change({ prompting: false })
  const result = classifyAuthResult(answer)
  // The phone's own code screen puts the app in the background: after a success that is no absence, or the
  // delay "immediately" would lock again for ever.
  if (result === 'success') leftAt = null
  else follow(appState())
  return result
}

/** A phone without any lock can't ask for its owner, and would keep the user out for good. */
async function releasedWithoutOwner(): Promise<boolean> {
  const availability = await checkLockAvailability()
  if (availability === 'ok') return false
  if (availability === 'not_secured') {
    try {
      await saveAppLockPrefs({ enabled: false })
      showPopup({ message: t('appLock.turnedOff'), tone: 'info' })
    } catch {} // still on: it is turned off at the next attempt
  }
  releaseAppLock()
  return true
}

export async function tryUnlock(): Promise<void> {
  const { locked, prompting } = appLock.get()
  if (!locked || prompting) return
  wantsPrompt = false
  if (await releasedWithoutOwner()) return
  const result = await authenticateOwner({ prompt: t('appLock.promptUnlock'), cancel: t('appLock.cancel') })
  if (result === 'success') releaseAppLock()
  else if (result === 'interrupted') wantsPrompt = true
  else if (result === 'failed' || !(await releasedWithoutOwner())) {
    change({ failures: appLock.get().failures + 1 })
  }
}

function follow(state: Foreground): void {
  const { prefs, locked, prompting } = appLock.get()
  if (state !== 'active') {
    if (!prefs.enabled) return
    if (state === 'background') leftAt ??= Date.now()
    if (!prompting) change({ shielded: true })
    return
  }
  // while the phone still asks, its answer decides: this is called again when there is none
  if (!prompting) {
    if (!locked && shouldLock(prefs, leftAt, Date.now())) {
      change({ locked: true, failures: 0 })
      wantsPrompt = true
    }
    leftAt = null
    if (wantsPrompt) void tryUnlock()
  }
  change({ shielded: false })
}

/** Locks, hides and asks as the app goes and comes. Only for as long as somebody is signed in. */
export function watchAppLock(): Stop {
  leftAt = null // signing in doesn't lock, even when a window of the system took part in it
  if (appState() === 'active') follow('active')
  return onAppState(follow)
}
