import i18next, { type TFunction } from 'i18next'
import { initReactI18next, useTranslation } from 'react-i18next'
import { en } from './locales/en'

export const i18n = i18next.createInstance()
export { useTranslation }
export type Translate = TFunction
export type TextKey = string

export const t: Translate = i18n.t

export async function initI18n(): Promise<void> {
  await i18n.use(initReactI18next).init({
    lng: 'en',
    fallbackLng: 'en',
    resources: { en: { translation: en } },
    interpolation: { escapeValue: false },
  })
}

export function currentLanguage(): string {
  return i18n.language ?? 'he'
}

export function isRTLLanguage(code: string): boolean {
  return ['he', 'ar', 'ur'].includes(code)
}
