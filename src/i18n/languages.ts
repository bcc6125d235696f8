import type { PreferredLocale } from '../platform/locale'

/** Every language the app has rules for, with its own name, in the order of pickers. */
export const NATIVE_NAMES = {
  he: 'עברית',
  en: 'English',
  ar: 'العربية',
  ru: 'Русский',
  es: 'Español',
  fr: 'Français',
  de: 'Deutsch',
  pt: 'Português',
  it: 'Italiano',
  nl: 'Nederlands',
  pl: 'Polski',
  uk: 'Українська',
  ro: 'Română',
  el: 'Ελληνικά',
  cs: 'Čeština',
  sv: 'Svenska',
  hu: 'Magyar',
  da: 'Dansk',
  fi: 'Suomi',
  nb: 'Norsk bokmål',
  sk: 'Slovenčina',
  bg: 'Български',
  hr: 'Hrvatski',
  lt: 'Lietuvių',
  lv: 'Latviešu',
  et: 'Eesti',
  sl: 'Slovenščina',
  ga: 'Gaeilge',
  mt: 'Malti',
  zh: '中文',
  hi: 'हिन्दी',
  bn: 'বাংলা',
  ur: 'اردو',
} as const

export type LanguageCode = keyof typeof NATIVE_NAMES
export const SUPPORTED_LANGUAGES = Object.keys(NATIVE_NAMES) as LanguageCode[]

/** The languages on offer. The others have rules and a catalogue, and are switched on here. */
export const ENABLED_LANGUAGES: readonly LanguageCode[] = ['he', 'en']
const RTL_LANGUAGES: readonly string[] = ['he', 'ar', 'ur']

export type LanguagePreference = 'system' | LanguageCode

/** Codes under which systems know a language besides its own. */
const VARIANTS: Record<string, LanguageCode> = { iw: 'he', no: 'nb', nn: 'nb' }

export function isSupported(code: string | null | undefined): code is LanguageCode {
  return !!code && Object.hasOwn(NATIVE_NAMES, code)
}

export function isEnabled(code: string | null | undefined): code is LanguageCode {
  return isSupported(code) && ENABLED_LANGUAGES.includes(code)
}

export function isRTLLanguage(code: string): boolean {
  return RTL_LANGUAGES.includes(code)
}

/** The first language of the device that the app offers. */
export function deviceLanguage(locales: Pick<PreferredLocale, 'language'>[]): LanguageCode | null {
  for (const { language } of locales) {
    const code = language?.toLowerCase()
    const own = code && (VARIANTS[code] ?? code)
    if (isEnabled(own)) return own
  }
  return null
}

export function parsePreference(text: string | null): LanguagePreference {
  return isEnabled(text) ? text : 'system'
}

export function resolveLanguage(
  preference: LanguagePreference,
  locales: Pick<PreferredLocale, 'language'>[],
): LanguageCode {
  return preference === 'system' ? (deviceLanguage(locales) ?? 'en') : preference
}

export const DIRECTION_RELOAD_WINDOW_MS = 60_000

export interface DirectionReload {
  rtl: boolean
  at: number
}

/** Not again within the window: a restart that did not bring the direction would go on for ever. */
export function shouldReloadForDirection(
  running: boolean,
  wanted: boolean,
  last: Partial<DirectionReload> | null,
  now: number,
): boolean {
  if (running === wanted) return false
  if (!last || last.rtl !== wanted || typeof last.at !== 'number') return true
  const age = now - last.at
  return age < 0 || age >= DIRECTION_RELOAD_WINDOW_MS
}
