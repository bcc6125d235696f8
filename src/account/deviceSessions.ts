import { dateText, timeText } from '../i18n/dates'
import type { DeviceSession } from '../services/records/account'
import { regionName } from '../services/signals'
import type { IconName } from '../ui/Glyph'

const WEEKDAY_FOR_MS = 6 * 24 * 60 * 60 * 1000

function timeOf(iso: string | null | undefined): number {
  return Date.parse(iso ?? '') || 0
}

/** This device first, then the one used last. */
export function sortSessions(sessions: readonly DeviceSession[]): DeviceSession[] {
  return [...sessions].sort(
    (a, b) => Number(b.current) - Number(a.current) || timeOf(b.last_seen_at) - timeOf(a.last_seen_at),
  )
}

export function platformIcon(platform: string): IconName {
  switch (platform) {
    case 'ios':
      return 'logo-apple'
    case 'android':
      return 'logo-android'
    case 'web':
      return 'globe-outline'
    default:
      return 'phone-portrait-outline'
  }
}

export function countryLabel(country: string | null | undefined, language: string): string | null {
  const code = country?.toUpperCase() ?? ''
  const isKnown = /^[A-Z]{2}$/.test(code) && code !== 'XX' && code !== 'ZZ'
  return isKnown ? regionName(code, language) : null
}

/** A town alone could be anywhere: it stands beside its country or not at all. */
export function placeLabel(
  { city, country, country_name }: Pick<DeviceSession, 'city' | 'country' | 'country_name'>,
  language: string,
): string | null {
  const label = countryLabel(country, language)
  if (!label) return null
  return [city?.trim(), country_name?.trim() || label].filter(Boolean).join(', ')
}

export function formatSessionTime(iso: string | null | undefined, now: Date): string | null {
  const date = new Date(timeOf(iso))
  if (!date.getTime()) return null
  if (date.toDateString() === now.toDateString()) return timeText(date)
  const age = now.getTime() - date.getTime()
  if (age >= 0 && age < WEEKDAY_FOR_MS) return `${dateText(date, { weekday: 'short' })} ${timeText(date)}`
  return dateText(date, { day: 'numeric', month: 'short', year: 'numeric' })
}
