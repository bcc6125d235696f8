import i18next, { type i18n as Engine, type PostProcessorModule, type Resource } from 'i18next'
import { isRightToLeft, restart, setNextDirection } from '../platform/direction'
import { preferredLocales } from '../platform/locale'
import { setPageLanguage } from '../platform/page'
import { storage } from '../platform/storage'
import { log } from '../services/log'
import { numberedRuns } from '../services/numberedRuns'
import { parseJson } from '../services/parseJson'
import { createStore } from '../services/store'
import { showError } from '../ui/popups'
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
import { onNewDay } from './today'

export { ENABLED_LANGUAGES, isRTLLanguage, NATIVE_NAMES, SUPPORTED_LANGUAGES } from './languages'
export type { BareKey, LanguageCode, LanguagePreference, TextKey, Translate }

const LANGUAGE_KEY = 'mevra.language'
const ASKED_KEY = 'mevra.languageAsked'
const RELOAD_KEY = 'mevra.directionReload'
const NAMESPACE = 'translation'

const hebrew = (): Translated<typeof en> & { [Key in Strays<typeof he>]: never } => he

/** Both are always there, and neither is made before a text of it is looked up: a start needs one of them. */
const START_CATALOGUES = { he: onDemand(() => prepared(hebrew())), en: onDemand(() => en) }

function onDemand(make: () => object): { readonly [NAMESPACE]: object } {
  let texts: object | undefined
  return {
    get [NAMESPACE]() {
      texts ??= make()
      return texts
    },
  }
}

/** Its own instance, so that no package that brings the same library can change our texts. */
export const i18n: Engine = i18next.createInstance()

export const t = i18n.t as Translate

i18n.on('languageChanged', setPageLanguage)

/** The first letter runs from the right. */
const BEGINS_FROM_RIGHT = /^[^\p{L}\u200E]*[\u0590-\u08FF\uFB1D-\uFDFF\uFE70-\uFEFF]/u

/**
 * A line takes its direction from its first letter. Where that comes from a Hebrew name, an English sentence would run
 * from the right, with the name at its end. The catalogues of languages that run from the right hold their own mark.
 */
const fromLeft: PostProcessorModule = {
  type: 'postProcessor',
  name: 'fromLeft',
  process: (text, _key, { lng = '' }) =>
    typeof text === 'string' && !isRTLLanguage(lng) && BEGINS_FROM_RIGHT.test(text) ? `\u200E${text}` : text,
}
i18n.use(fromLeft)

/** `t` is another function for each language, so that whatever was made with the last one is made again. */
const texts = createStore({ t, i18n })
i18n.on('languageChanged', language => texts.set({ t: i18n.getFixedT(language) as Translate, i18n }))
onNewDay(() => texts.set({ ...texts.get() }))

/** `t` and the language of a screen, which is drawn again when the language, the day or the time zone changes. */
export const useTranslation = texts.use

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

/** Hebrew writes "to Mevrando" as one word with a hyphen, after which a line would break. */
function withPrefixesHeld(text: string): string {
  return text.replace(/[א-ת]-(?=[\w{])/g, '$&\u2060')
}

/**
 * Most Hebrew families lack the form for two. The engine would then show the English text; the general form
 * reads better.
 */
function prepared(catalogue: object): Catalogue {
  const texts: Catalogue = { ...catalogue }
  for (const [key, value] of Object.entries(texts)) {
    if (Array.isArray(value)) texts[key] = value.map(prepared)
    else if (value && typeof value === 'object') texts[key] = prepared(value)
    if (typeof value !== 'string') continue
    const text = withPrefixesHeld(value)
    texts[key] = text
    if (!key.endsWith('_other') || !(`${key.slice(0, -5)}one` in texts)) continue
    for (const form of ['two', 'few', 'many']) texts[`${key.slice(0, -5)}${form}`] ??= text
  }
  return texts
}

export const languagePreference = createStore<LanguagePreference>('system')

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

/** Whether the texts of a language are there to be shown. */
async function load(language: LanguageCode, add: (texts: Catalogue) => void): Promise<boolean> {
  if (language === 'he' || language === 'en') return true
  try {
    add(await LOADERS[language]())
    return true
  } catch (error) {
    log('i18n').warn('catalogue not loaded', { language, message: (error as Error).message })
    return false
  }
}

export async function initI18n(): Promise<void> {
  const preference = parsePreference(await storage.get(LANGUAGE_KEY).catch(() => null))
  languagePreference.set(preference)
  const wanted = resolveLanguage(preference, preferredLocales())
  const resources: Resource = { ...START_CATALOGUES }
  const isThere = await load(wanted, texts => {
    resources[wanted] = { [NAMESPACE]: texts }
  })
  const language = isThere ? wanted : 'en'
  await i18n.init({
    lng: language,
    fallbackLng: 'en',
    supportedLngs: SUPPORTED_LANGUAGES,
    defaultNS: NAMESPACE,
    nsSeparator: false,
    resources,
    interpolation: { escapeValue: false },
    postProcess: fromLeft.name,
    returnNull: false,
    parseMissingKeyHandler: () => '', // a key is never shown
  })
  await applyDirection(language)
}

const begin = numberedRuns()

export async function setLanguagePreference(next: LanguagePreference): Promise<void> {
  const isNewest = begin()
  const shown = i18n.language
  const language = resolveLanguage(next, preferredLocales())
  const isThere =
    i18n.hasResourceBundle(language, NAMESPACE) ||
    (await load(language, texts => i18n.addResourceBundle(language, NAMESPACE, texts, true, true)))
  if (!isNewest()) return // another language has been chosen while this one was on its way
  if (!isThere) {
    showError(t('errors.network_error'))
    disarmReturnRoute()
    return forgetReturnRoute()
  }

  languagePreference.set(next)
  await storage
    .setMany([
      [LANGUAGE_KEY, next],
      [ASKED_KEY, '1'],
    ])
    .catch(() => undefined)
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

  const last: Partial<DirectionReload> = Object(parseJson(await storage.get(RELOAD_KEY).catch(() => null)))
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
