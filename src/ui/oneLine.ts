/** Titles of two lines, where there is room for one: in a header, or read aloud. */
export function oneLine(text: string): string {
  return text.replace(/\s*\n\s*/g, ' ')
}
