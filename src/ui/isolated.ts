import { currentLanguage, isRTLLanguage } from '../i18n/i18n'

/** Keeps an address or a countdown in one piece, left to right, inside a text that runs the other way. */
export function isolated(text: string): string {
  return `\u2066${text}\u2069`
}

/** Keeps a name in its own direction, whatever stands beside it. */
export function apart(name: string): string {
  return `\u2068${name}\u2069`
}

/** Lets a text run like the app's language, also when it begins with a name in other letters. */
export function inAppDirection(text: string): string {
  return (isRTLLanguage(currentLanguage()) ? '\u200F' : '\u200E') + text
}
