/** Blanks and the marks that end a sentence: a title is taken without them. */
const REST_OF_LINE = /^[\s.!?,;:]*$/

/** What the host says besides the title. A title of one's own is often the first line of the details. */
export function detailsBelowTitle({
  custom_title,
  description,
}: {
  custom_title?: string | null
  description?: string | null
}): string {
  const [firstLine = '', ...others] = (description ?? '').trim().split('\n')
  const line = firstLine.replace(/\s+/g, ' ')
  const isTitle = !!custom_title && line.startsWith(custom_title)
  const lines =
    isTitle && REST_OF_LINE.test(line.slice(custom_title.length)) ? others : [firstLine, ...others]
  return lines.join('\n').trim()
}
