import type { LanguageCode } from '../i18n/languages'

export type LegalWebPage = 'terms' | 'privacy' | 'account-deletion'

/** The server has these pages in Hebrew and in English. */
export function legalWebUrl(base: string, page: LegalWebPage, language: LanguageCode): string {
  const path = page === 'account-deletion' ? page : `legal/${page}`
  return `${base.replace(/\/+$/, '')}/${path}?lang=${language === 'he' ? 'he' : 'en'}`
}
