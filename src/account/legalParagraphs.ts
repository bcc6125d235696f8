/** The paragraphs of a section, which its text keeps in one piece. All but the first are points of a list. */
export function paragraphs(body: string): string[] {
  return body.split(' • ').map((paragraph, index) => (index === 0 ? paragraph : `• ${paragraph}`))
}
