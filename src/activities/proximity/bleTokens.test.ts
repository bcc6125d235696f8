import { expect, test } from 'vitest'
import {
  type BleReading,
  BUMP,
  MEET,
  makeToken,
  serviceUuidToToken,
  sightings,
  tokenToServiceUuid,
} from './bleTokens'

const TOKEN = '00010203040506070809f0ff'
const UUID = '4d455652-0001-0203-0405-06070809f0ff'

test('a token travels inside a service id', () => {
  expect(makeToken(Uint8Array.of(0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 0xf0, 0xff))).toBe(TOKEN)
  expect(tokenToServiceUuid(TOKEN)).toBe(UUID)
})

test.each([
  ['ours', UUID, TOKEN],
  ['in capitals', UUID.toUpperCase(), TOKEN],
  ['of headphones', '0000110b-0000-1000-8000-00805f9b34fb', null],
  ['too short', '4d455652', null],
  ['too long', `${UUID}00`, null],
])('a service id that is heard: %s', (_, uuid, token) => {
  expect(serviceUuidToToken(uuid)).toBe(token)
})

const NOW = 1_700_000_000_000
const reading = (token: string, rssi: number | null, ageMs = 0): BleReading => ({
  token,
  rssi,
  at: NOW - ageMs,
})

test.each<[string, BleReading, ('bump' | 'meet')[]]>([
  ['close', reading('a', -65), ['bump', 'meet']],
  ['a step away', reading('a', -66), ['meet']],
  ['across the square', reading('a', -81), []],
  ['a moment ago', reading('a', -50, 3000), ['bump', 'meet']],
  ['before that', reading('a', -50, 3001), ['meet']],
  ['long gone', reading('a', -50, 10_001), []],
  ['stamped by a clock that runs ahead', reading('a', -50, -1000), ['bump', 'meet']],
  ['from the future', reading('a', -50, -1001), []],
  ['a signal that was not measured', reading('a', 127), []],
  ['no signal', reading('a', null), []],
  ['half a signal', reading('a', -50.5), []],
  ['this phone itself', reading('own', -30), []],
])('who is near: %s', (_, one, expected) => {
  const near = Object.entries({ bump: BUMP, meet: MEET })
    .filter(([, limits]) => sightings([one], 'own', NOW, limits).length > 0)
    .map(([name]) => name)
  expect(near).toEqual(expected)
})

test('each phone once with its strongest signal, and in a crowd the strongest fifty', () => {
  const twice = [reading('a', -60), reading('b', -50), reading('a', -40), reading('a', -70)]
  expect(sightings(twice, 'own', NOW, MEET)).toEqual([
    { token: 'a', rssi: -40 },
    { token: 'b', rssi: -50 },
  ])
  const crowd = Array.from({ length: 60 }, (_, i) => reading(`t${i}`, -79 + i))
  expect(sightings(crowd, 'own', NOW, MEET).map(({ rssi }) => rssi)).toEqual(
    Array.from({ length: 50 }, (_, i) => -20 - i),
  )
})
