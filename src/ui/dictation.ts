import type { LanguageCode } from '../i18n/languages'
import { splitGraphemes as splitBySystem } from '../platform/locale'

const DICTATION_LOCALES: Record<LanguageCode, string> = {
  he: 'he-IL',
  en: 'en-US',
  ar: 'ar-SA',
  ru: 'ru-RU',
  es: 'es-ES',
  fr: 'fr-FR',
  de: 'de-DE',
  it: 'it-IT',
  nl: 'nl-NL',
  pl: 'pl-PL',
  uk: 'uk-UA',
  ro: 'ro-RO',
  el: 'el-GR',
  cs: 'cs-CZ',
  sv: 'sv-SE',
  hu: 'hu-HU',
  da: 'da-DK',
  fi: 'fi-FI',
  nb: 'nb-NO',
  sk: 'sk-SK',
  bg: 'bg-BG',
  hr: 'hr-HR',
  lt: 'lt-LT',
  lv: 'lv-LV',
  et: 'et-EE',
  sl: 'sl-SI',
  ga: 'ga-IE',
  mt: 'mt-MT',
  pt: 'pt-BR',
  zh: 'zh-CN',
  hi: 'hi-IN',
  bn: 'bn-IN',
  ur: 'ur-PK',
}

/** The locale in which to recognise speech, for a language of the app. */
export function dictationLang(language: string | null | undefined): string {
  const code = language?.toLowerCase().split('-')[0] ?? ''
  return Object.hasOwn(DICTATION_LOCALES, code) ? DICTATION_LOCALES[code as LanguageCode] : 'en-US'
}

const JOINER = '\u200D'
const COMBINING =
  // biome-ignore lint/suspicious/noMisleadingCharacterClass: the class lists the joining characters themselves
  /[\u0300-\u036F\u0483-\u0489\u0591-\u05BD\u05BF\u05C1\u05C2\u05C4\u05C5\u05C7\u0610-\u061A\u064B-\u065F\u0670\u06D6-\u06DC\u06DF-\u06E4\u06E7\u06E8\u06EA-\u06ED\u1AB0-\u1AFF\u1DC0-\u1DFF\u20D0-\u20FF\uFE00-\uFE0F\uFE20-\uFE2F\u{1F3FB}-\u{1F3FF}\u{E0020}-\u{E007F}]/u
const REGIONAL = /[\u{1F1E6}-\u{1F1FF}]/u

/** What a reader counts as one character. The phone's engine can't tell, so the common cases are known here. */
export function splitGraphemes(text: string, split = splitBySystem): string[] {
  if (split) return split(text)
  const clusters: string[] = []
  let previous = ''
  let regionals = 0
  for (const point of text) {
    const isRegional = REGIONAL.test(point)
    const pairs = isRegional && regionals === 1
    const joins = previous === JOINER || point === JOINER || COMBINING.test(point) || pairs
    if (joins && clusters.length > 0) clusters[clusters.length - 1] += point
    else clusters.push(point)
    regionals = isRegional ? (pairs ? 2 : 1) : 0
    previous = point
  }
  return clusters
}

/** Puts what was said behind what is written, as far as the field has room. */
export function insertTranscript(text: string, transcript: string, maxGraphemes: number): string {
  const said = transcript.replace(/\s+/g, ' ').trim()
  if (!said) return text
  const written = text.trimEnd()
  const joined = written ? `${written} ${said}` : said
  const graphemes = splitGraphemes(joined)
  return graphemes.length <= maxGraphemes ? joined : graphemes.slice(0, maxGraphemes).join('').trimEnd()
}
