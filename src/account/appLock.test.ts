import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { Foreground } from '../platform/appState'
import type { OwnerResult } from '../platform/localAuth'
import * as secureStorage from '../platform/secureStorage'
import {
  appLockState,
  authenticateOwner,
  checkLockAvailability,
  classifyAuthResult,
  loadStoredAppLock,
  offersSignOut,
  parseAppLockPrefs,
  releaseAppLock,
  saveAppLockPrefs,
  shouldLock,
  tryUnlock,
  watchAppLock,
} from './appLock'

const phone = vi.hoisted(() => ({
  hasHardware: vi.fn(async () => true),
  isEnrolled: vi.fn(async () => true),
  securityLevel: vi.fn(async () => 3),
  authenticate: vi.fn<(texts: object) => Promise<OwnerResult>>(),
}))
vi.mock('../platform/localAuth', () => ({ loadLocalAuth: () => phone }))
vi.mock('../platform/secureStorage', async original => ({ ...(await original<object>()) }))

const KEY = 'mevra.appLock'
const MINUTE = 60_000
const settings = { prompt: 'Confirm', cancel: 'Cancel' }
const failure = (error: string): OwnerResult => ({ success: false, error })
const go = (state: Foreground) => __platform.set('appState', { state })
const stored = () => secureStorage.getSecureItem(KEY)

/** A prompt that stays open until the test answers it. */
function heldPrompt(): (answer: OwnerResult) => Promise<void> {
  let answer: (result: OwnerResult) => void = () => undefined
  phone.authenticate.mockReturnValueOnce(
    new Promise(resolve => {
      answer = resolve
    }),
  )
  return async result => {
    answer(result)
    await vi.waitFor(() => expect(appLockState().prompting).toBe(false))
  }
}

let stopWatching: () => void
beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  localStorage.clear()
  go('active')
  vi.resetAllMocks()
  phone.authenticate.mockResolvedValue(failure('user_cancel'))
  stopWatching = watchAppLock()
  await saveAppLockPrefs({ enabled: true, lockAfterSeconds: 60 })
})
afterEach(() => {
  stopWatching()
  releaseAppLock()
  vi.restoreAllMocks()
  vi.useRealTimers()
})

test.each([
  ['nothing stored', null, false, 60],
  ['as the app writes it', '{"enabled":true,"lockAfterSeconds":0}', true, 0],
  ['each field on its own', '{"enabled":"true","lockAfterSeconds":300}', false, 300],
  ['a delay that is not offered', '{"enabled":true,"lockAfterSeconds":120}', true, 60],
  ['a list', '[true,300]', false, 60],
  ['no JSON', '{enabled', false, 60],
])('parseAppLockPrefs: %s', (_, text, enabled, lockAfterSeconds) => {
  expect(parseAppLockPrefs(text)).toEqual({ enabled, lockAfterSeconds })
})

test.each([
  ['just before the delay is over', 60, 59_999, false],
  ['when it is over', 60, 60_000, true],
  ['"immediately" locks after any absence', 0, 0, true],
  ['the clock was set back', 900, -1, true],
] as const)('shouldLock: %s', (_, lockAfterSeconds, awayMs, expected) => {
  const leftAt = 5 * MINUTE
  expect(shouldLock({ enabled: true, lockAfterSeconds }, leftAt, leftAt + awayMs)).toBe(expected)
  expect(shouldLock({ enabled: false, lockAfterSeconds }, leftAt, leftAt + awayMs)).toBe(false)
})

test.each([
  ['success', { success: true } as const, 'success'],
  ['the user closes it', failure('user_cancel'), 'failed'],
  ['the system closes it', failure('system_cancel'), 'interrupted'],
  ['nothing to authenticate with', failure('passcode_not_set'), 'unavailable'],
  ['it could not open', null, 'failed'],
])('classifyAuthResult: %s', (_, answer, expected) => {
  expect(classifyAuthResult(answer)).toBe(expected)
})

test('an app that is opened afresh is locked, and takes over a choice that was kept in the clear', async () => {
  localStorage.clear()
  localStorage.setItem(KEY, '{"enabled":true,"lockAfterSeconds":300}')
  await loadStoredAppLock()
  expect(appLockState()).toMatchObject({ locked: true, prefs: { enabled: true, lockAfterSeconds: 300 } })
  expect(await stored()).toBe('{"enabled":true,"lockAfterSeconds":300}')
  expect(localStorage.getItem(KEY)).toBeNull()
})

test('away for as long as the delay: hidden at once, locked and asked for on return', async () => {
  go('background')
  expect(appLockState()).toMatchObject({ locked: false, shielded: true })
  vi.setSystemTime(Date.now() + MINUTE / 2)
  go('inactive')
  go('background') // the first time counts
  vi.setSystemTime(Date.now() + MINUTE / 2)
  phone.authenticate.mockResolvedValue({ success: true })
  go('active')
  expect(appLockState()).toMatchObject({ locked: true, shielded: false })
  await vi.waitFor(() => expect(appLockState().locked).toBe(false))
})

test('a prompt that the system closed comes again on return, one that the user closed does not', async () => {
  phone.authenticate.mockResolvedValueOnce(failure('system_cancel'))
  go('background')
  vi.setSystemTime(Date.now() + MINUTE)
  go('active')
  await vi.waitFor(() => expect(phone.authenticate).toHaveBeenCalledTimes(1))
  await vi.waitFor(() => expect(appLockState().prompting).toBe(false))
  expect(appLockState().failures).toBe(0)

  go('background')
  go('active')
  await vi.waitFor(() => expect(appLockState().failures).toBe(1))
  go('background')
  go('active')
  expect(phone.authenticate).toHaveBeenCalledTimes(2)
})

test('a prompt from the settings does not stop the clock of the lock', async () => {
  const answer = heldPrompt()
  const asked = authenticateOwner(settings)
  go('background')
  await answer(failure('system_cancel'))
  expect(await asked).toBe('interrupted')
  expect(appLockState().shielded).toBe(true)
  vi.setSystemTime(Date.now() + MINUTE)
  go('active')
  expect(appLockState().locked).toBe(true)
})

test('a prompt that ends only after the return locks then, unless it was its owner', async () => {
  for (const [result, locked] of [
    [{ success: true }, false],
    [failure('user_cancel'), true],
  ] as const) {
    const answer = heldPrompt()
    void authenticateOwner(settings)
    go('background')
    vi.setSystemTime(Date.now() + MINUTE)
    go('active')
    expect(appLockState().locked).toBe(false)
    await answer(result)
    expect(appLockState().locked).toBe(locked)
  }
})

test("the phone's own code screen is no absence: with no delay the lock would never end", async () => {
  await saveAppLockPrefs({ lockAfterSeconds: 0 })
  const unlock = heldPrompt()
  go('background')
  go('active')
  await vi.waitFor(() => expect(appLockState().prompting).toBe(true))
  go('background')
  await unlock({ success: true })
  go('active')
  expect(appLockState()).toMatchObject({ locked: false, shielded: false })

  const confirm = heldPrompt()
  void authenticateOwner(settings)
  go('background')
  await confirm({ success: true })
  go('active')
  expect(appLockState()).toMatchObject({ locked: false, shielded: false })
})

test('a phone that does not answer keeps the app locked, and after three attempts one can sign out', async () => {
  await loadStoredAppLock()
  phone.isEnrolled.mockRejectedValue(new Error('no answer'))
  phone.authenticate
    .mockResolvedValueOnce(failure('not_enrolled'))
    .mockRejectedValueOnce(new Error('no window to ask in'))
  expect(await checkLockAvailability()).toBe('ok')
  for (let attempt = 0; attempt < 3; attempt++) {
    expect(offersSignOut(appLockState().failures)).toBe(false)
    await tryUnlock()
  }
  expect(appLockState()).toMatchObject({ locked: true, prefs: { enabled: true } })
  expect(offersSignOut(appLockState().failures)).toBe(true)
})

test('a phone that has no lock any more turns the lock off instead of keeping the user out', async () => {
  await loadStoredAppLock()
  phone.isEnrolled.mockResolvedValue(false)
  phone.securityLevel.mockResolvedValue(0)
  await tryUnlock()
  expect(appLockState()).toMatchObject({ locked: false, prefs: { enabled: false } })
  expect(await stored()).toContain('"enabled":false')
  expect(phone.authenticate).not.toHaveBeenCalled()
})

test('a choice that could not be kept does not count', async () => {
  vi.spyOn(secureStorage, 'setSecureItem').mockRejectedValue(new Error('no room'))
  await expect(saveAppLockPrefs({ enabled: false })).rejects.toThrow('no room')
  expect(appLockState().prefs.enabled).toBe(true)
})
