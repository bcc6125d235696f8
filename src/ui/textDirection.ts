import { isValidElement, type ReactNode } from 'react'
import type { TextStyle } from 'react-native'
import { currentLanguage, isRTLLanguage } from '../i18n/i18n'

export type Direction = 'ltr' | 'rtl'

const RTL_MARKS = new Set(['\u200F', '\u061C'])
const LTR_MARK = '\u200E'
const RTL_CHARACTER = /[\u0590-\u08FF\uFB1D-\uFDFF\uFE70-\uFEFF]/
const LETTER = /\p{L}/u
const MAX_DEPTH = 8

/** The direction of the first character that has one: digits, marks and emoji don't. */
export function firstStrongDir(text: string): Direction | null {
  for (const character of text) {
    if (RTL_MARKS.has(character)) return 'rtl'
    if (character === LTR_MARK) return 'ltr'
    if (RTL_CHARACTER.test(character)) return 'rtl'
    if (LETTER.test(character)) return 'ltr'
  }
  return null
}

export function childrenText(children: ReactNode, depth = 0): string {
  if (depth > MAX_DEPTH) return ''
  if (typeof children === 'string') return children
  if (typeof children === 'number') return String(children)
  if (Array.isArray(children)) return children.map(child => childrenText(child, depth + 1)).join('')
  if (isValidElement<{ children?: ReactNode }>(children))
    return childrenText(children.props.children, depth + 1)
  return ''
}

function isStartLike(alignment: TextStyle['textAlign']): boolean {
  return alignment === undefined || alignment === 'auto' || alignment === 'start' || alignment === 'left'
}

/**
 * Aligns a text to the side where its own direction begins. `start` and `end` count from the layout's side, so
 * a text that runs against the layout ends up at its `end`.
 */
export function directionStyle(
  direction: Direction | null,
  alignment: TextStyle['textAlign'],
  rightToLeft: boolean,
): Pick<TextStyle, 'textAlign' | 'writingDirection'> | undefined {
  if (!direction || !isStartLike(alignment)) return undefined
  const against = (direction === 'ltr') === rightToLeft
  return { writingDirection: direction, textAlign: against ? 'end' : 'start' }
}

/** Text inputs take left and right literally, whatever the layout. */
export function inputDirectionStyle(
  value: string | null | undefined,
  alignment?: TextStyle['textAlign'],
  forced?: Direction,
): { textAlign: 'left' | 'right'; writingDirection: Direction } | undefined {
  if (!isStartLike(alignment)) return undefined
  const ofLanguage = isRTLLanguage(currentLanguage()) ? 'rtl' : 'ltr'
  const direction = forced ?? firstStrongDir(value ?? '') ?? ofLanguage
  return { writingDirection: direction, textAlign: direction === 'rtl' ? 'right' : 'left' }
}
