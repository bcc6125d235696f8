import { beforeEach, expect, test, vi } from 'vitest'
import { initI18n } from '../i18n/i18n'
import { storage } from '../platform/storage'
import { presentAppBanner } from './notifications/banners'
import { announceUpcomingTerms } from './upcomingTerms'

vi.mock('./notifications/banners', () => ({ presentAppBanner: vi.fn() }))

const upcoming = (version: string, effective_at = new Date(2027, 1, 1).toISOString()) => ({
  accepted: true,
  upcoming: { version, effective_at },
})

beforeEach(async () => {
  localStorage.clear()
  vi.mocked(presentAppBanner).mockClear()
  await initI18n()
})

test('each new version of the terms is announced once, with its day', async () => {
  await announceUpcomingTerms(upcoming('2.0.0'))
  await announceUpcomingTerms(upcoming('2.0.0'))
  expect(presentAppBanner).toHaveBeenCalledOnce()
  expect(presentAppBanner).toHaveBeenCalledWith(
    expect.objectContaining({
      id: 'tos-upcoming-2.0.0',
      body: expect.stringContaining('February 1, 2027'),
    }),
  )
})

test('no more than ten versions are remembered, and a day that is none announces nothing', async () => {
  for (let version = 1; version <= 11; version += 1) await announceUpcomingTerms(upcoming(String(version)))
  expect(JSON.parse((await storage.get('mevra.tosNoticeShown')) ?? '')).toHaveLength(10)
  await announceUpcomingTerms(upcoming('12', 'soon'))
  expect(presentAppBanner).toHaveBeenCalledTimes(11)
})
