import { dayText } from '../i18n/dates'
import { t } from '../i18n/i18n'
import { storage } from '../platform/storage'
import { parseJson } from '../services/parseJson'
import type { LegalStatus } from '../services/records/account'
import { sessionGuard } from '../services/sessionGuard'
import { upcomingToAnnounce } from '../services/signals'
import { presentAppBanner } from './notifications/banners'

const STORAGE_KEY = 'mevra.tosNoticeShown'
const REMEMBERED = 10

async function announcedVersions(): Promise<string[]> {
  const stored = parseJson(await storage.get(STORAGE_KEY).catch(() => null))
  return Array.isArray(stored) ? stored.map(String) : []
}

/** Tells once about terms that will hold from some later day on. */
export async function announceUpcomingTerms(status: LegalStatus): Promise<void> {
  const isMine = sessionGuard()
  const announced = await announcedVersions()
  if (!isMine()) return // the next one would not be told any more
  const upcoming = upcomingToAnnounce(status, announced)
  if (!upcoming) return
  presentAppBanner({
    id: `tos-upcoming-${upcoming.version}`,
    title: t('legal.upcomingTitle'),
    body: t('legal.upcomingBody', { date: dayText(upcoming.effectiveAt) }),
    href: '/legal/terms',
  })
  const versions = [...announced, upcoming.version].slice(-REMEMBERED)
  await storage.set(STORAGE_KEY, JSON.stringify(versions)).catch(() => undefined)
}
