import { expect, test } from 'vitest'
import { etaText, joinWindowOpen, reachability, travelMinutes } from './reach'

const t = ((key: string, values: object) => `${key} ${JSON.stringify(values)}`) as never
const now = Date.UTC(2026, 5, 10, 12)
const ago = (ms: number) => new Date(now - ms).toISOString()

test.each([
  [0, 'driving', 5],
  [0, 'walking', 2],
  [0, 'cycling', 3],
  [10_000, 'driving', 31],
  [10_001, 'driving', 17], // over country roads
  [20_000, 'driving', 28],
] as const)('travelMinutes: %i m %s', (metres, mode, minutes) => {
  expect(travelMinutes(metres, mode)).toBe(minutes)
})

test('the last minute to join, and the farthest place to come from', () => {
  expect(joinWindowOpen({ starts_at: ago(599_000) }, now)).toBe(true)
  expect(joinWindowOpen({ starts_at: ago(600_000) }, now)).toBe(false)
  expect(joinWindowOpen({ starts_at: 'soon' }, now)).toBe(true)
  expect(reachability(1923, {}, now)).toEqual({ ok: true, etaMin: 10 })
  expect(reachability(1924, {}, now)).toMatchObject({ ok: false, etaMin: 11 })
  expect(reachability(undefined, { starts_at: ago(1e9) }, now)).toEqual({ ok: true })
})

test('minutes and hours', () => {
  expect([0.4, 59.5, 125].map(minutes => etaText(t, minutes))).toEqual([
    'travel.minutes {"m":1}',
    'travel.hoursMinutes {"h":1,"m":0}',
    'travel.hoursMinutes {"h":2,"m":5}',
  ])
})
