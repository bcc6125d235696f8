import type { TextStyle } from 'react-native'

export const RUBIK = {
  regular: 'Rubik_400Regular',
  medium: 'Rubik_500Medium',
  semibold: 'Rubik_600SemiBold',
  bold: 'Rubik_700Bold',
} as const

/** Scripts and letters that Rubik has no glyphs for; in the system font the whole text looks of a piece. */
const NOT_IN_RUBIK =
  /[\u0679-\u067D\u0680\u0688\u0691\u06BA\u06BB\u06BE\u06C0-\u06C3\u06D2\u06D3]|[\p{Script=Greek}\p{Script=Devanagari}\p{Script=Bengali}\p{Script=Han}]/u

export function needsSystemFont(text: string): boolean {
  return NOT_IN_RUBIK.test(text)
}

export function rubikFamily(weight: TextStyle['fontWeight']): string {
  const number = weight === 'bold' ? 700 : Number(weight ?? 400)
  if (number >= 700) return RUBIK.bold
  if (number >= 600) return RUBIK.semibold
  if (number >= 500) return RUBIK.medium
  return RUBIK.regular
}

export function fontStyleFor(
  style: TextStyle | undefined,
  text: string,
): Pick<TextStyle, 'fontFamily' | 'fontWeight'> | undefined {
  if (style?.fontFamily || needsSystemFont(text)) return undefined
  return { fontFamily: rubikFamily(style?.fontWeight), fontWeight: 'normal' } // the face carries the weight
}
