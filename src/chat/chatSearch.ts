/** Accents, and the points and accents of Hebrew. */
const MARKS = /[\u0300-\u036f\u0591-\u05c7]/g

/** However it is spelt: without case, accents and vowel points. */
export function foldForSearch(text: string): string {
  return text.normalize('NFKD').replace(MARKS, '').toLocaleLowerCase().replace(/\s+/g, ' ').trim()
}

/** Every word of the query is somewhere in the fields, in any order, also inside another word. */
export function chatMatches(query: string, fields: readonly (string | null | undefined)[]): boolean {
  const words = foldForSearch(query).split(' ').filter(Boolean)
  if (words.length === 0) return true
  const text = foldForSearch(fields.filter(Boolean).join(' '))
  return words.every(word => text.includes(word))
}
