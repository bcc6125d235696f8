import type { LanguageCode } from './languages'

export type Catalogue = Record<string, unknown>

/**
 * The catalogues that are not part of every start. `require` inside the function: the bundle holds them all,
 * but none is run before its language is chosen, and the one that is chosen is there at once.
 */
export const LOADERS: Record<Exclude<LanguageCode, 'he' | 'en'>, () => Catalogue> = {
  ar: () => require('./locales/ar').ar,
  ru: () => require('./locales/ru').ru,
  es: () => require('./locales/es').es,
  fr: () => require('./locales/fr').fr,
  de: () => require('./locales/de').de,
  pt: () => require('./locales/pt').pt,
  it: () => require('./locales/it').it,
  nl: () => require('./locales/nl').nl,
  pl: () => require('./locales/pl').pl,
  uk: () => require('./locales/uk').uk,
  ro: () => require('./locales/ro').ro,
  el: () => require('./locales/el').el,
  cs: () => require('./locales/cs').cs,
  sv: () => require('./locales/sv').sv,
  hu: () => require('./locales/hu').hu,
  da: () => require('./locales/da').da,
  fi: () => require('./locales/fi').fi,
  nb: () => require('./locales/nb').nb,
  sk: () => require('./locales/sk').sk,
  bg: () => require('./locales/bg').bg,
  hr: () => require('./locales/hr').hr,
  lt: () => require('./locales/lt').lt,
  lv: () => require('./locales/lv').lv,
  et: () => require('./locales/et').et,
  sl: () => require('./locales/sl').sl,
  ga: () => require('./locales/ga').ga,
  mt: () => require('./locales/mt').mt,
  zh: () => require('./locales/zh').zh,
  hi: () => require('./locales/hi').hi,
  bn: () => require('./locales/bn').bn,
  ur: () => require('./locales/ur').ur,
}
