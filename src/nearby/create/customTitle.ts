import { splitGraphemes } from '../../ui/dictation'

/** In code points, as the server counts. */
export const CUSTOM_TITLE_MAX = 40
/** A space before this would leave too little of the line. */
const EARLIEST_CUT = 12

function cut(line: string): string {
  let kept = ''
  for (const letter of splitGraphemes(line)) {
    if ([...kept, ...letter].length > CUSTOM_TITLE_MAX) break // an emoji may be made of several
    kept += letter
  }
  const space = kept.lastIndexOf(' ')
  return (space >= EARLIEST_CUT ? kept.slice(0, space) : kept).trim()
}

/** An activity that is none of the known ones is named after the first line of its details. */
export function customTitleFromDetails(details: string): string | null {
  const [firstLine = ''] = details.split('\n', 1)
  const line = firstLine
    .replace(/\s+/g, ' ')
    .replace(/[\s.!?,;:]+$/, '')
    .trim()
  if (!line) return null
  return [...line].length <= CUSTOM_TITLE_MAX ? line : cut(line)
}
