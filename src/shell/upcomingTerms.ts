import { currentLanguage, t } from '../i18n/i18n'
import { storage } from '../platform/storage'
import type { LegalStatus } from '../services/records/account'
import { upcomingToAnnounce } from '../services/signals'
import { presentAppBanner } from './notifications/banners'

const STORAGE_KEY = 'mevra.tosNoticeShown'
const REMEMBERED = 10

async function announcedVersions(): Promise<string[]> {
  try {
    const stored: unknown = JSON.parse((await storage.get(STORAGE_KEY)) ?? '[]')
    return Array.isArray(stored) ? stored.map(String) : []
  } catch {
    return []
  }
}

/** Tells once about terms that will hold from some later day on. */
export async function announceUpcomingTerms(status: LegalStatus): Promise<void> {
  const announced = await announcedVersions()
  const upcoming = upcomingToAnnounce(status, announced)
  if (!upcoming) return
  const date = upcoming.effectiveAt.toLocaleDateString(currentLanguage(), {
    day: 'numeric',
    month: 'long',
    year: 'numeric',
  })
  presentAppBanner({
    id: `tos-upcoming-${upcoming.version}`,
    title: t('legal.upcomingTitle'),
    body: t('legal.upcomingBody', { date }),
    href: '/legal/terms',
  })
  const versions = [...announced, upcoming.version].slice(-REMEMBERED)
  await storage.set(STORAGE_KEY, JSON.stringify(versions)).catch(() => undefined)
}
