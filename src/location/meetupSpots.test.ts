import { beforeEach, expect, test, vi } from 'vitest'
import { storage } from '../platform/storage'
import { runResets } from '../services/resets'
import { loadMeetupSpots, meetupSpot, meetupSpotsSnapshot, rememberMeetupSpot } from './meetupSpots'

const KEY = 'mevra.meetupSpots.me'
const inHours = (hours: number) => Date.now() + hours * 3_600_000
const iso = (hours: number) => new Date(inHours(hours)).toISOString()
const spot = (hours: number) => ({ lat: 32, lng: 34.8, expiresAt: inHours(hours) })
const stored = async () => Object.keys(JSON.parse((await storage.get(KEY)) ?? '{}')).sort()

beforeEach(() => {
  runResets()
  localStorage.clear()
})

test('a spot that comes before the stored ones joins them', async () => {
  rememberMeetupSpot('nobody', spot(1), iso(1))
  await storage.set(KEY, JSON.stringify({ old: spot(1), gone: spot(-13), both: spot(1) }))
  const loading = loadMeetupSpots('me')
  rememberMeetupSpot('new', { lat: 1, lng: 2 }, iso(1))
  rememberMeetupSpot('both', { lat: 3, lng: 4 }, iso(1))
  rememberMeetupSpot('nowhere', { lat: Number.NaN, lng: 2 }, iso(1))
  rememberMeetupSpot('some day', { lat: 1, lng: 2 }, 'soon')
  await loading
  expect(meetupSpot('both')).toEqual({ lat: 3, lng: 4 })
  await vi.waitFor(async () => expect(await stored()).toEqual(['both', 'new', 'old']))
})

test('fifty are kept, those that last longest', async () => {
  await loadMeetupSpots('me')
  for (let i = 0; i < 51; i++) rememberMeetupSpot(`m${i}`, spot(i), iso(i))
  expect(Object.keys(meetupSpotsSnapshot())).toHaveLength(50)
  expect(meetupSpot('m0')).toBeNull()
})

test.each([
  ['no JSON', '{"a":'],
  ['another kind', '[1,"b",null]'],
  ['broken entries', '{"a":{"lat":"32","lng":34,"expiresAt":9e15},"b":null}'],
])('stored spots that can’t be read: %s', async (_, text) => {
  await storage.set(KEY, text)
  await loadMeetupSpots('me')
  expect(meetupSpotsSnapshot()).toEqual({})
})
