import { currentLanguage, isRTLLanguage } from '../../i18n/i18n'
import type { Direction } from '../../ui/textDirection'

/** In UTF-16 units. */
export const MESSAGE_MAX_LENGTH = 1000

const RTL_CHARACTER = /[\u0590-\u08FF\uFB1D-\uFDFF\uFE70-\uFEFF]/
const LETTER = /\p{L}/u
const MARKS = { ltr: '\u200E', rtl: '\u200F' }

/** Control characters but tab and line feed, and what would turn the text around it over. */
// biome-ignore lint/suspicious/noControlCharactersInRegex: they are what is taken out
const UNWANTED = /[\u0000-\u0008\u000B-\u001F\u007F\u202A-\u202E\u2066-\u2069]/g

function directionOf(character: string): Direction | null {
  if (RTL_CHARACTER.test(character)) return 'rtl'
  return LETTER.test(character) ? 'ltr' : null
}

/** The side that most letters are on. Without a majority it stays, so that the field doesn't jump while one types. */
export function composerDirection(text: string, previous: Direction | null): Direction {
  let balance = 0
  for (const character of text) {
    const direction = directionOf(character)
    if (direction) balance += direction === 'rtl' ? 1 : -1
  }
  if (balance === 0) return previous ?? (isRTLLanguage(currentLanguage()) ? 'rtl' : 'ltr')
  return balance > 0 ? 'rtl' : 'ltr'
}

/**
 * Others see a text in the direction of its first letter. Where that isn't the one in which it was written, a mark in
 * front says so.
 */
export function withDirectionMark(text: string, direction: Direction): string {
  if (text.startsWith(MARKS.ltr) || text.startsWith(MARKS.rtl)) return text
  if (text.length >= MESSAGE_MAX_LENGTH) return text // with a mark it would be too long
  const first = [...text].map(directionOf).find(Boolean)
  return first && first !== direction ? MARKS[direction] + text : text
}

/** What a link or another screen wants the message to begin with. */
export function draftFromParam(param: string | string[] | undefined, max = MESSAGE_MAX_LENGTH): string {
  return typeof param === 'string' ? param.replace(UNWANTED, '').slice(0, max) : ''
}

export const EMOJI_PALETTE = [
  ...['😀', '😂', '😊', '😍', '🥰', '😎', '🤔', '😅', '😢', '😮', '😴', '🤗'],
  ...['👍', '👏', '🙏', '💪', '👋', '🤝', '❤️', '🔥', '🎉', '✨', '⭐', '✅'],
  ...['☕', '🍺', '🍕', '🏃', '🥾', '🚴', '⚽', '🎵', '📍', '🚗', '🏖️', '🌙'],
]
