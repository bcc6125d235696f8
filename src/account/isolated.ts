/** Keeps an address or a countdown in one piece, left to right, inside a text that runs the other way. */
export function isolated(text: string): string {
  return `\u2066${text}\u2069`
}
