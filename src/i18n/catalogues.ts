import type { LanguageCode } from './languages'

export type Catalogue = Record<string, unknown>

/**
 * The catalogues that are not part of every start. In a browser each is a file of its own, fetched when its
 * language is chosen, which can fail; on the phone they all come with the app.
 */
export const LOADERS: Record<Exclude<LanguageCode, 'he' | 'en'>, () => Promise<Catalogue>> = {
  ar: () => import('./locales/ar').then(file => file.ar),
  ru: () => import('./locales/ru').then(file => file.ru),
  es: () => import('./locales/es').then(file => file.es),
  fr: () => import('./locales/fr').then(file => file.fr),
  de: () => import('./locales/de').then(file => file.de),
  pt: () => import('./locales/pt').then(file => file.pt),
  it: () => import('./locales/it').then(file => file.it),
  nl: () => import('./locales/nl').then(file => file.nl),
  pl: () => import('./locales/pl').then(file => file.pl),
  uk: () => import('./locales/uk').then(file => file.uk),
  ro: () => import('./locales/ro').then(file => file.ro),
  el: () => import('./locales/el').then(file => file.el),
  cs: () => import('./locales/cs').then(file => file.cs),
  sv: () => import('./locales/sv').then(file => file.sv),
  hu: () => import('./locales/hu').then(file => file.hu),
  da: () => import('./locales/da').then(file => file.da),
  fi: () => import('./locales/fi').then(file => file.fi),
  nb: () => import('./locales/nb').then(file => file.nb),
  sk: () => import('./locales/sk').then(file => file.sk),
  bg: () => import('./locales/bg').then(file => file.bg),
  hr: () => import('./locales/hr').then(file => file.hr),
  lt: () => import('./locales/lt').then(file => file.lt),
  lv: () => import('./locales/lv').then(file => file.lv),
  et: () => import('./locales/et').then(file => file.et),
  sl: () => import('./locales/sl').then(file => file.sl),
  ga: () => import('./locales/ga').then(file => file.ga),
  mt: () => import('./locales/mt').then(file => file.mt),
  zh: () => import('./locales/zh').then(file => file.zh),
  hi: () => import('./locales/hi').then(file => file.hi),
  bn: () => import('./locales/bn').then(file => file.bn),
  ur: () => import('./locales/ur').then(file => file.ur),
}
