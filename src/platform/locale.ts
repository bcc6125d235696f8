import 'intl-pluralrules' // before the texts: without it they take the wrong plural forms
import { getCalendars, getLocales } from 'expo-localization'
import names from './regionNames.json'

export interface PreferredLocale {
  /** As the system has it: Hebrew may come as `iw`. */
  language: string | null
  region: string | null
}

/** In the user's order; empty when the system doesn't say. */
export function preferredLocales(): PreferredLocale[] {
  try {
    return getLocales().map(({ languageCode, regionCode }) => ({
      language: languageCode,
      region: regionCode,
    }))
  } catch {
    return []
  }
}

/** Such as `Asia/Jerusalem`. */
export function timeZone(): string | null {
  try {
    return getCalendars()[0].timeZone
  } catch {
    return null
  }
}

/** Null: unknown, show the code. */
export function regionName(code: string, language: string): string | null {
  const regionNames: Record<string, Record<string, string>> = names
  return regionNames[language]?.[code] ?? null
}

/** What a reader takes for single letters; null on the phone, whose engine can't tell. */
export const splitGraphemes: ((text: string) => string[]) | null = null
