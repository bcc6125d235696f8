import { lineWidth } from './lineWidth'

/** Also between Chinese letters a line may end. */
const WORD_ENDS = /\s+|(?=\p{Script=Han})/u

/** The largest text in which the longest word still stands on one line: a word that is torn can't be read. */
export function fittingSize(text: string, width: number): number {
  const longest = Math.max(...text.split(WORD_ENDS).map(word => lineWidth(word, 1)))
  return width > 0 ? Math.floor(width / longest) : Number.POSITIVE_INFINITY
}
