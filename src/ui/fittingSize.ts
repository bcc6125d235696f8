/** Of a wide bold letter in a text of size 1. */
const LETTER_WIDTH = 0.6

/** The largest text in which the longest word still stands on one line: a word that is torn can't be read. */
export function fittingSize(text: string, width: number): number {
  const longest = Math.max(1, ...text.split(/\s+/).map(word => word.length))
  return width > 0 ? Math.floor(width / (longest * LETTER_WIDTH)) : Number.POSITIVE_INFINITY
}
