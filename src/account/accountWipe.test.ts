import { beforeEach, expect, test, vi } from 'vitest'
import * as remote from '../platform/remote'
import * as secureStorage from '../platform/secureStorage'
import { storage } from '../platform/storage'
import { runResets } from '../services/resets'
import { accountStorageKeys, purgeRetiredLocalData, wipeLocalAccountData } from './accountWipe'
import { markSafetyTipsSeen, safetyTipsSeen } from './safety/safetyTipsSeen'
import { clearSession, loadSession, type Session, saveSession } from './storedSession'

vi.mock('../platform/log')
vi.mock('../platform/remote', async original => ({ ...(await original<object>()) }))
vi.mock('../platform/secureStorage', async original => ({ ...(await original<object>()) }))

const SESSION = 'mevra.auth.session'
const NOW = Date.now()
const ann: Session = { userId: 'ann', email: '', token: 't', expiresAt: NOW + 60_000, refreshToken: 'r' }

beforeEach(() => {
  vi.restoreAllMocks()
  localStorage.clear()
  runResets()
})

test.each([
  ['as it was saved', {}, ann, true],
  ['run out, but renewable', { expiresAt: NOW - 1 }, { ...ann, expiresAt: NOW - 1 }, true],
  ['run out for good', { expiresAt: NOW - 1, refreshToken: null }, null, false],
  ['an empty refresh token', { refreshToken: '' }, { ...ann, refreshToken: null }, true],
  ['without an address', { email: undefined }, ann, true],
  ['a time that is a text', { expiresAt: String(ann.expiresAt) }, null, true],
  ['nobody', { userId: '' }, null, true],
])('a stored session: %s', async (_, change, expected, stays) => {
  await secureStorage.setSecureItem(SESSION, JSON.stringify({ ...ann, ...change }))
  expect(await loadSession()).toEqual(expected)
  expect((await secureStorage.getSecureItem(SESSION)) !== null).toBe(stays)
})

test.each([['{'], ['null'], ['7']])('a stored session like %s starts the app signed out', async text => {
  await secureStorage.setSecureItem(SESSION, text)
  expect(await loadSession()).toBeNull()
})

test('a save that began before a deletion does not end after it', async () => {
  const save = secureStorage.setSecureItem
  vi.spyOn(secureStorage, 'setSecureItem').mockImplementation(async (key, value) => {
    await new Promise(resolve => setTimeout(resolve, 5))
    await save(key, value)
  })
  await Promise.all([saveSession(ann), clearSession()])
  expect(await loadSession()).toBeNull()
})

test('the wipe takes what is of the account, and goes on after a failure', async () => {
  expect(accountStorageKeys(['mevra.theme', 'mevra.session', 'mevra.safetyTipsSeen', 'other'])).toEqual([
    'mevra.session',
    'mevra.safetyTipsSeen',
  ])
  await secureStorage.setSecureItem('mevra.appLock', '{}')
  await storage.setMany([
    ['mevra.theme', 'dark'],
    ['mevra.activeIntent.ann', '{}'],
  ])
  vi.spyOn(secureStorage, 'deleteSecureItem').mockRejectedValue(new Error('locked'))
  const clearImages = vi.spyOn(remote, 'clearImages')
  __platform.calls.length = 0
  await purgeRetiredLocalData()
  await wipeLocalAccountData()
  expect(await storage.keys()).toEqual(['mevra.theme'])
  expect(await secureStorage.getSecureItem('mevra.appLock')).toBe('{}')
  expect(__platform.calls).toContainEqual({ facility: 'notifications', op: 'clearAll', args: [] })
  expect(clearImages).toHaveBeenCalled()
})

test('each account sees the safety tips once, also when nothing can be stored', async () => {
  const read = vi.spyOn(storage, 'get').mockRejectedValue(new Error('unreadable'))
  vi.spyOn(storage, 'set').mockRejectedValue(new Error('full'))
  expect([await safetyTipsSeen(), await safetyTipsSeen()]).toEqual([false, false])
  expect(read).toHaveBeenCalledOnce()
  await markSafetyTipsSeen()
  expect(await safetyTipsSeen()).toBe(true)

  read.mockResolvedValue('1')
  runResets()
  const asked = safetyTipsSeen() // by a screen of the account that is just leaving
  runResets()
  read.mockResolvedValue(null)
  expect([await asked, await safetyTipsSeen()]).toEqual([true, false])
})
