import i18next, { type i18n as Engine } from 'i18next'
import { initReactI18next, useTranslation as useEngine } from 'react-i18next'
import { isRightToLeft, restart, setNextDirection } from '../platform/direction'
import { preferredLocales } from '../platform/locale'
import { storage } from '../platform/storage'
import { log } from '../services/log'
import { type Catalogue, LOADERS } from './catalogues'
import {
  type DirectionReload,
  deviceLanguage,
  isRTLLanguage,
  isSupported,
  type LanguageCode,
  type LanguagePreference,
  parsePreference,
  resolveLanguage,
  SUPPORTED_LANGUAGES,
  shouldReloadForDirection,
} from './languages'
import { en } from './locales/en'
import { he } from './locales/he'
import { disarmReturnRoute, forgetReturnRoute } from './returnRoute'
import type { BareKey, Strays, TextKey, Translate, Translated } from './textKeys'

export { ENABLED_LANGUAGES, isRTLLanguage, NATIVE_NAMES, SUPPORTED_LANGUAGES } from './languages'
export type { BareKey, LanguageCode, LanguagePreference, TextKey, Translate }

const LANGUAGE_KEY = 'mevra.language'
const ASKED_KEY = 'mevra.languageAsked'
const RELOAD_KEY = 'mevra.directionReload'
const NAMESPACE = 'translation'

const hebrew: Translated<typeof en> & { [Key in Strays<typeof he>]: never } = he
const START_CATALOGUES = { he: withPluralForms(hebrew), en }

/** Its own instance, so that no package that brings the same library can change our texts. */
export const i18n: Engine = i18next.createInstance()

export const t = i18n.t as Translate

/** `t` and the language of a screen, which is drawn again when the language changes. */
export function useTranslation(): { t: Translate; i18n: Engine } {
  const engine = useEngine(undefined, { i18n })
  return { t: engine.t as unknown as Translate, i18n: engine.i18n }
}

/** Texts in one language, whatever the app speaks. Hebrew and English are always there. */
export function translateIn(language: LanguageCode): Translate {
  return i18n.getFixedT(language) as Translate
}

/** For keys built from what a server or a storage says: a text that exists, or null. */
export function textIfKnown(key: string): string | null {
  return i18n.exists(key) ? (i18n.t as (key: string) => string)(key) : null
}

export interface LegalSection {
  title: string
  body: string
}

export function legalSections(document: 'terms' | 'privacy'): LegalSection[] {
  const lookUp = i18n.t as (key: string, options: object) => unknown
  return lookUp(`legal.${document}.sections`, { returnObjects: true }) as LegalSection[]
}

/**
 * A language may lack a form that its plural rules ask for, as most Hebrew families lack the one for two.
 * The engine would then show the English text; the general form of the same language reads better.
 */
function withPluralForms(catalogue: object): Catalogue {
  const filled: Catalogue = { ...catalogue }
  for (const [key, value] of Object.entries(filled)) {
    if (value && typeof value === 'object' && !Array.isArray(value)) filled[key] = withPluralForms(value)
    if (typeof value !== 'string' || !key.endsWith('_other') || !(`${key.slice(0, -5)}one` in filled))
      continue
    for (const form of ['two', 'few', 'many']) filled[`${key.slice(0, -5)}${form}`] ??= value
  }
  return filled
}

let preference: LanguagePreference = 'system'

export function languagePreference(): LanguagePreference {
  return preference
}

export function systemLanguage(): LanguageCode | null {
  return deviceLanguage(preferredLocales())
}

/** Hebrew before the engine has a language. */
export function currentLanguage(): LanguageCode {
  return isSupported(i18n.language) ? i18n.language : 'he'
}

export function appTextDirection(): { style: { writingDirection: 'ltr' | 'rtl' } } {
  return { style: { writingDirection: isRTLLanguage(currentLanguage()) ? 'rtl' : 'ltr' } }
}

function loadedOnDemand(language: LanguageCode): Catalogue | null {
  return language === 'he' || language === 'en' ? null : withPluralForms(LOADERS[language]())
}

export async function initI18n(): Promise<void> {
  preference = parsePreference(await storage.get(LANGUAGE_KEY).catch(() => null))
  const language = resolveLanguage(preference, preferredLocales())
  const more = loadedOnDemand(language)
  const catalogues = { ...START_CATALOGUES, ...(more && { [language]: more }) }
  await i18n.use(initReactI18next).init({
    lng: language,
    fallbackLng: 'en',
    supportedLngs: SUPPORTED_LANGUAGES,
    defaultNS: NAMESPACE,
    nsSeparator: false,
    resources: Object.fromEntries(
      Object.entries(catalogues).map(([code, texts]) => [code, { [NAMESPACE]: texts }]),
    ),
    interpolation: { escapeValue: false },
    returnNull: false,
    parseMissingKeyHandler: () => '', // a key is never shown
    react: { useSuspense: false },
  })
  await applyDirection(language)
}

export async function setLanguagePreference(next: LanguagePreference): Promise<void> {
  const shown = i18n.language
  preference = next
  await storage
    .setMany([
      [LANGUAGE_KEY, next],
      [ASKED_KEY, '1'],
    ])
    .catch(() => undefined)

  const language = resolveLanguage(next, preferredLocales())
  if (!i18n.hasResourceBundle(language, NAMESPACE)) {
    const more = loadedOnDemand(language)
    if (more) i18n.addResourceBundle(language, NAMESPACE, more, true, true)
  }
  await i18n.changeLanguage(language)

  const restarting = await applyDirection(language).catch((error: Error) => {
    log('i18n').warn('layout direction reload failed', { message: error.message })
    return false
  })
  if (restarting) return
  // nothing is built anew and takes the way back, so the next sign-in, perhaps of somebody else, would
  if (language === shown) disarmReturnRoute()
  await forgetReturnRoute()
}

/**
 * A running layout keeps its direction: the other one comes with a restart. Answers whether one has begun.
 */
async function applyDirection(language: LanguageCode): Promise<boolean> {
  const wanted = isRTLLanguage(language)
  const running = isRightToLeft()
  if (running === wanted) return false
  setNextDirection(wanted)

  const last: Partial<DirectionReload> | null = await storage
    .get(RELOAD_KEY)
    .then(text => (text ? JSON.parse(text) : null))
    .catch(() => null)
  const now = Date.now()
  if (!shouldReloadForDirection(running, wanted, last, now)) {
    log('i18n').warn(
      `layout direction not applied by the runtime (want rtl=${wanted}); continuing without a reload`,
    )
    return false
  }
  const record: DirectionReload = { rtl: wanted, at: now }
  await storage.set(RELOAD_KEY, JSON.stringify(record)).catch(() => undefined)
  await restart('Layout direction changed')
  return true
}
