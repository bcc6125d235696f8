export const IDEA_MIN = 5
export const IDEA_MAX = 500

/** In code points, so that 🙂 counts once: `text.length` says two. */
export function ideaLength(text: string): number {
  return [...text].length
}

/** Never in the middle of an emoji's code point, which the server would refuse. */
export function cutTo(text: string, max: number): string {
  return text.length > max ? [...text].slice(0, max).join('') : text
}

export const clampIdea = (text: string) => cutTo(text, IDEA_MAX)

export function canSendIdea(text: string): boolean {
  const length = ideaLength(text.trim())
  return length >= IDEA_MIN && length <= IDEA_MAX
}

export function appendDictation(current: string, transcript: string): string {
  const said = transcript.trim()
  if (!said) return current
  return clampIdea(`${current.trimEnd()} ${said}`.trimStart())
}
