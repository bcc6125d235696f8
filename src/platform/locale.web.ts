import { settingsOf } from './hook'
import type { PreferredLocale } from './locale'

export function preferredLocales(): PreferredLocale[] {
  return settingsOf('locale').locales ?? navigator.languages.flatMap(localeOf)
}

function localeOf(tag: string): PreferredLocale[] {
  try {
    const { language, region } = new Intl.Locale(tag)
    return [{ language, region: region ?? null }]
  } catch {
    return [] // no language at all: Linux says "C" where none is set
  }
}

/** Newer browsers tell it without a date format, of which the first takes as long as a whole screen. */
const { Temporal } = globalThis as { Temporal?: { Now: { timeZoneId(): string } } }

export function timeZone(): string | null {
  const known = settingsOf('locale').timeZone ?? Temporal?.Now.timeZoneId()
  return known ?? Intl.DateTimeFormat().resolvedOptions().timeZone
}

export function regionName(code: string, language: string): string | null {
  try {
    return new Intl.DisplayNames(language, { type: 'region', fallback: 'none' }).of(code) ?? null
  } catch {
    return null // not the form of a code at all
  }
}

/** Made when it is first needed: it takes as long as a whole screen. */
let segmenter: Intl.Segmenter | undefined

export function splitGraphemes(text: string): string[] {
  segmenter ??= new Intl.Segmenter()
  return Array.from(segmenter.segment(text), ({ segment }) => segment)
}
