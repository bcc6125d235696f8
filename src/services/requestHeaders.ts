import { currentLanguage } from '../i18n/i18n'
import { app } from '../platform/device'
import { deviceHeaders, installIdHeader } from './installId'

export const APP_VERSION = app.version || '0.0.0'

/** What every call tells the server about the app and its phone. */
export function appHeaders(): Record<string, string> {
  const language = currentLanguage()
  return {
    Accept: 'application/json',
    'X-App-Version': APP_VERSION,
    ...deviceHeaders(),
    ...installIdHeader(),
    ...(/^[a-z]{2,3}$/.test(language) && { 'Accept-Language': language, 'X-App-Language': language }),
  }
}
