import { currentLanguage, type Translate } from '../i18n/i18n'

/** Rounded as people say it: tens of metres, tenths of a kilometre. */
export function distanceParts(metres: number): { unit: 'm' | 'km'; value: number } {
  return metres < 1000
    ? { unit: 'm', value: Math.max(10, Math.round(metres / 10) * 10) }
    : { unit: 'km', value: Math.round(metres / 100) / 10 }
}

export function formatDistance(t: Translate, metres: number): string {
  const { unit, value } = distanceParts(metres)
  return t(`nearby.range.${unit}`, { value: value.toLocaleString(currentLanguage()) })
}

/** "350 m away", "1.2 km away". */
export function distanceAway(t: Translate, metres: number): string {
  const language = currentLanguage()
  if (metres < 1000) return t('nearby.distanceM', { value: Math.round(metres).toLocaleString(language) })
  const value = (metres / 1000).toLocaleString(language, { maximumFractionDigits: 1 })
  return t('nearby.distanceKm', { value })
}
