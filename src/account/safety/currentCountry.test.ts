import { beforeEach, expect, test, vi } from 'vitest'

const HOUR_MS = 60 * 60 * 1000
const ipLocation = vi.fn()

vi.mock('../../services/api', () => ({ api: { ipLocation } }))
vi.mock('../../location/countryCodeOf', () => ({ countryCodeOf: async () => 'DE' }))

beforeEach(() => {
  vi.resetModules() // a country once found is kept for as long as the app runs
  localStorage.clear()
  ipLocation.mockReset()
})

async function start({ fixHoursAgo = null as number | null, region = 'JP' }) {
  const permission = { granted: fixHoursAgo !== null, canAskAgain: true, answer: true }
  const timestamp = Date.now() - (fixHoursAgo ?? 0) * HOUR_MS
  globalThis.__platformPreset = {
    location: { permission, fix: { lat: 52.5, lng: 13.4, accuracy: 10, timestamp, mocked: false } },
    locale: { locales: [{ language: 'en', region }], timeZone: null },
  }
  return import('./currentCountry')
}

test('where the phone was a few hours ago comes first, and is asked for once', async () => {
  const { currentCountry } = await start({ fixHoursAgo: 5 })
  expect(await currentCountry()).toBe('DE')
  expect(ipLocation).not.toHaveBeenCalled()
})

test('an older place says nothing: the network address does', async () => {
  ipLocation.mockResolvedValue({ country: 'us' })
  const { currentCountry, emergencyNumber } = await start({ fixHoursAgo: 7 })
  expect(emergencyNumber(await currentCountry())).toBe('911')
  await currentCountry()
  expect(ipLocation).toHaveBeenCalledOnce()
})

test('the region in the settings is a guess that the next question may better', async () => {
  ipLocation.mockRejectedValueOnce(new Error('offline')).mockResolvedValue({ country: 'GB' })
  const { currentCountry } = await start({})
  expect(await currentCountry()).toBe('JP')
  expect(await currentCountry()).toBe('GB')
})

test('the number to call', async () => {
  const { emergencyNumber } = await start({})
  expect([null, 'ZA', 'au', 'XK', 'constructor'].map(emergencyNumber)).toEqual([
    '100',
    '10111',
    '000',
    '112',
    '112',
  ])
})
