import { afterEach, beforeEach, expect, test, vi } from 'vitest'

vi.mock('../platform/http', () => ({ send: () => Promise.reject(new Error('offline')) }))

const START = Date.parse('2026-05-01T12:00:00Z')
const MINUTE = 60_000
const HERE = { lat: 32.1, lng: 34.8 }
const THERE = { lat: 31.9, lng: 35.2 }
const FIX = { ...HERE, accuracy: null, timestamp: null, mocked: false }
const GRANTED = { granted: true, canAskAgain: true, answer: true }
const UNASKED = { ...GRANTED, granted: false }

/** The app after a restart, with a server that knows nothing until a test says so. */
async function fresh() {
  vi.resetModules()
  const { api } = await import('../services/api')
  const position = await import('./position')
  const phone = globalThis.__platform
  phone.set('location', { permission: GRANTED, fix: FIX })
  return {
    ...position,
    ...(await import('./fallback')),
    ...(await import('./primerQueue')),
    ...(await import('../services/resets')),
    ...(await import('../ui/comeback')),
    ipLocation: vi.spyOn(api, 'ipLocation').mockRejectedValue(new Error('offline')),
    lastArea: vi.spyOn(api, 'lastArea').mockRejectedValue(new Error('offline')),
    phone,
  }
}

beforeEach(() => {
  localStorage.clear()
  vi.useFakeTimers({ now: START })
})
afterEach(() => vi.useRealTimers())

test('a fix that comes too late serves the next search', async () => {
  const { getCurrentCoords, phone } = await fresh()
  phone.set('location', { fix: null })
  const first = getCurrentCoords()
  await vi.advanceTimersByTimeAsync(4000)
  expect((await first).source).toBe('fallback')

  phone.set('location', { fix: FIX })
  await vi.advanceTimersByTimeAsync(0)
  phone.set('location', { permission: { ...UNASKED, canAskAgain: false } })
  expect(await getCurrentCoords()).toEqual({
    source: 'last_known',
    coords: HERE,
    at: START + 4000,
    label: null,
  })
})

const network = { coords: THERE, city: 'Haifa' }
const area = { coords: THERE, at: null }
const fixAgo = (ms: number) => ({ coords: HERE, at: START - ms })
test.each([
  ['the network goes before a fix of five minutes ago', { network, lastFix: fixAgo(5 * MINUTE) }, 'ip'],
  ['a fix of half an hour ago still counts', { lastFix: fixAgo(30 * MINUTE), area }, 'last_known'],
  ['one that is older does not', { lastFix: fixAgo(30 * MINUTE + 1), area }, 'last_area'],
  ['nobody knows anything', { lastFix: fixAgo(60 * MINUTE) }, 'fallback'],
])('without a fix: %s', async (_, known, source) => {
  const { chooseFallback } = await fresh()
  const nothing = { network: null, lastFix: null, area: null }
  expect(chooseFallback({ now: START, ...nothing, ...known }).source).toBe(source)
})

test('a server that knows nothing is left alone for a while', async () => {
  const { resolveFallback, ipLocation, lastArea } = await fresh()
  for (let minute = 0; minute < 11; minute += 0.5) {
    vi.setSystemTime(START + minute * MINUTE)
    await resolveFallback('test')
  }
  expect(ipLocation).toHaveBeenCalledTimes(2)
  expect(lastArea).toHaveBeenCalledTimes(11)
})

test('what could not be asked without a connection is asked once there is one', async () => {
  const { resolveFallback, tellComeback, ipLocation } = await fresh()
  expect((await resolveFallback('test')).source).toBe('fallback')
  ipLocation.mockResolvedValue({ ...THERE, city: 'Haifa', country: 'IL' })
  tellComeback()
  expect((await resolveFallback('test')).source).toBe('ip')
})

test('where one user was last is not told to the next', async () => {
  const { resolveFallback, lastArea, runResets } = await fresh()
  const { setAuthSession } = await import('../services/tokens')
  const signIn = (userId: string) =>
    setAuthSession({ userId, token: userId, refreshToken: null, expiresAt: START + 60 * MINUTE })
  signIn('first')
  lastArea.mockResolvedValueOnce(HERE)
  expect((await resolveFallback('test')).source).toBe('last_area')

  vi.setSystemTime(START + 2 * MINUTE)
  let arrive: (area: typeof HERE) => void = () => undefined
  lastArea.mockReturnValueOnce(
    new Promise(resolve => {
      arrive = resolve
    }),
  )
  const late = resolveFallback('test')
  await vi.advanceTimersByTimeAsync(0)
  signIn('second')
  runResets()
  arrive(HERE)
  expect((await late).source).toBe('fallback')
  expect((await resolveFallback('test')).source).toBe('fallback')
})

test('one question a run, for all who wait for its answer; only who asks for it is asked again', async () => {
  const { getCurrentCoords, readFix, getPreciseFix, subscribePrimer, answerPrimer, phone } = await fresh()
  phone.set('location', { permission: UNASKED })
  const shown: unknown[] = []
  subscribePrimer(kind => shown.push(kind))
  const policy = { accuracy: 'balanced', maxAgeMs: MINUTE } as const
  const both = Promise.all([getCurrentCoords(), readFix(policy)])
  await vi.waitFor(() => expect(shown).toEqual([null, 'location']))
  answerPrimer(false)
  const [coords, fix] = await both
  expect([coords.source, fix]).toEqual(['fallback', null])
  expect((await getCurrentCoords()).source).toBe('fallback')
  expect(shown).toEqual([null, 'location', null])

  expect(await getPreciseFix()).toEqual({ ...HERE, accuracy_m: 9999 })
  expect((await getCurrentCoords()).source).toBe('device')
})

test('whoever waits indoors for an exact position is told that there is none', async () => {
  const { getPreciseFix, phone } = await fresh()
  phone.set('location', { fix: null })
  const answer = vi.fn()
  void getPreciseFix().then(answer)
  await vi.advanceTimersByTimeAsync(14_900)
  expect(answer).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(200)
  expect(answer).toHaveBeenCalledWith(null)
})
