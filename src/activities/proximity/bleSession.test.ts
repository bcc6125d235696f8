import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { loadBleScanner } from '../../platform/bluetooth'
import {
  androidBlePermissions,
  bleSnapshot,
  holdBleSession,
  meetSnapshot,
  releaseBleSession,
  startBleSession,
  stopBleSession,
} from './bleSession'
import { tokenToServiceUuid } from './bleTokens'

vi.hoisted(() => {
  globalThis.__platformPreset = { build: { lacks: [] } }
})
vi.mock('../../platform/log')

const phone = globalThis.__platform
const FRIEND = 'f'.repeat(24)
const MINUTE = 60_000
const ON = { available: true }
const off = (reason: string) => ({ available: false, reason })

const settle = (ms = 0) => vi.advanceTimersByTimeAsync(ms)
const onAir = () => phone.calls.filter(({ facility }) => facility === 'bluetooth').at(-1)?.op === 'advertise'
const advertised = () => phone.calls.filter(({ op }) => op === 'advertise').length
const hearFriend = (rssi = -50) =>
  phone.emit('bluetooth', 'advert', { serviceUuids: [tokenToServiceUuid(FRIEND)], rssi })

beforeEach(async () => {
  vi.useFakeTimers()
  phone.calls.length = 0
  phone.set('bluetooth', { granted: true, state: 'PoweredOn', advertising: 'advertising' })
  phone.set('appState', { state: 'active' })
})
afterEach(async () => {
  await releaseBleSession('map')
  await stopBleSession()
  vi.restoreAllMocks()
  vi.useRealTimers()
})

async function show(state: 'active' | 'background') {
  phone.set('appState', { state })
  await settle()
}
async function hold() {
  const result = holdBleSession('map')
  await settle()
  return result
}

test('two who start at once share one session, and hear nobody before it is warm', async () => {
  const results = [startBleSession(), startBleSession()]
  await settle()
  expect([await Promise.all(results), advertised()]).toEqual([[ON, ON], 1])
  hearFriend()
  expect(meetSnapshot().available).toBe(false)
  await settle(1500)
  const { token, seen } = meetSnapshot()
  expect([token?.length, seen]).toEqual([24, [{ token: FRIEND, rssi: -50 }]])
})

test('a held session outlives those who only stop it, and ends with its last holder', async () => {
  await hold()
  await startBleSession()
  await stopBleSession()
  expect(onAir()).toBe(true)
  await releaseBleSession('map')
  expect(onAir()).toBe(false)
})

test('a stop calls off the start that is on its way, and whoever comes after it gets a new one', async () => {
  phone.set('bluetooth', { state: 'Resetting' })
  const first = startBleSession()
  await settle()
  await stopBleSession()
  const second = holdBleSession('map')
  phone.set('bluetooth', { state: 'PoweredOn' })
  await settle()
  expect([await first, await second]).toEqual([off('cancelled'), ON])
  expect([advertised(), onAir()]).toEqual([1, true])
})

test('Bluetooth goes off and on: whoever holds the session has it again, with another token', async () => {
  phone.set('bluetooth', { state: 'PoweredOff' })
  expect(await hold()).toEqual(off('powered_off'))
  phone.set('bluetooth', { state: 'PoweredOn' })
  await settle(1500)
  const before = meetSnapshot()
  phone.set('bluetooth', { state: 'PoweredOff' })
  await settle()
  expect([before.available, meetSnapshot().available, onAir()]).toEqual([true, false, false])
  phone.set('bluetooth', { state: 'PoweredOn' })
  await settle(1500)
  expect(meetSnapshot()).toMatchObject({ available: true, token: expect.not.stringMatching(before.token!) })
})

test('behind another app the phone is silent; back in front it has heard nobody yet', async () => {
  await hold()
  await settle(1500)
  hearFriend()
  expect(meetSnapshot().seen).toHaveLength(1)
  await show('background')
  expect(onAir()).toBe(false)
  await show('active')
  expect([onAir(), meetSnapshot().available]).toEqual([true, false])
  await settle(1500)
  expect(meetSnapshot()).toMatchObject({ available: true, seen: [] })
})

test('a start that ends behind another app is silent until the user is back', async () => {
  phone.set('bluetooth', { state: 'Resetting' })
  const start = hold()
  await show('background')
  phone.set('bluetooth', { state: 'PoweredOn' })
  await settle()
  expect([await start, onAir()]).toEqual([ON, false])
  await show('active')
  expect(onAir()).toBe(true)
})

test.each([
  ['nobody wants it any more', () => releaseBleSession('map')],
  ['Bluetooth is off', () => phone.set('bluetooth', { state: 'PoweredOff' })],
  ['Bluetooth serves other apps', () => phone.set('bluetooth', { advertising: 'too_many' })],
])('back in front, the session is over: %s', async (_, change) => {
  await hold()
  await show('background')
  await change()
  await show('active')
  await settle(1500)
  expect([onAir(), meetSnapshot().available]).toEqual([false, false])
})

test('a start that fails at its end leaves nothing that seems to run, not even for a holder', async () => {
  vi.spyOn(loadBleScanner()!, 'start').mockImplementationOnce(() => {
    throw new Error('no')
  })
  expect(await hold()).toEqual(off('advertise_failed'))
  expect(onAir()).toBe(false)
  expect(await hold()).toEqual(ON)
})

test('a scan that breaks off is begun again', async () => {
  const scan = vi.spyOn(loadBleScanner()!, 'start')
  await hold()
  scan.mock.calls[0]![0](new Error('location is off'), null)
  await settle(15_000)
  expect(scan).toHaveBeenCalledTimes(2)
  hearFriend()
  expect(meetSnapshot().seen).toHaveLength(1)
})

test('Android silences a scan after five minutes: it is begun anew before, and not once the session is over', async () => {
  const scan = vi.spyOn(loadBleScanner()!, 'start')
  await hold()
  await settle(6 * MINUTE)
  expect(scan).toHaveBeenCalledTimes(2)
  scan.mock.calls[1]![0](new Error('location is off'), null)
  await settle(6 * MINUTE) // again after the failure, and then as before
  expect(scan).toHaveBeenCalledTimes(4)
  phone.set('bluetooth', { state: 'PoweredOff' })
  await settle(6 * MINUTE)
  expect(scan).toHaveBeenCalledTimes(4)
})

test.each([
  ['refused', { granted: false }, 'permission_denied'],
  ['an adapter that does not come to rest', { state: 'Resetting' }, 'powered_off'],
  ['no Bluetooth for small devices', { state: 'Unsupported' }, 'unsupported'],
  ['a phone that only listens', { advertising: 'unsupported' }, 'unsupported'],
  ['a word that nobody knows', { advertising: 'too_many' }, 'advertise_failed'],
] as const)('no session: %s', async (_, settings, reason) => {
  phone.set('bluetooth', settings)
  const result = startBleSession()
  await settle(1500)
  expect([await result, onAir()]).toEqual([off(reason), false])
})

test('phones that bump: the first question starts the session, the next ones are answered', async () => {
  expect((await bleSnapshot()).available).toBe(false)
  await settle(1500)
  hearFriend(-66)
  const snapshot = bleSnapshot()
  await settle(300)
  expect(await snapshot).toMatchObject({ available: true, seen: [] })
})

test('what Android is asked for depends on its version', () => {
  expect(androidBlePermissions(30)).toEqual(['android.permission.ACCESS_FINE_LOCATION'])
  expect(androidBlePermissions(31)).toHaveLength(3)
})
