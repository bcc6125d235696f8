/**
 * What a field takes of a text that has become too long. As with the system's own limit, what was put in is cut, not
 * what stands behind it.
 */
export function withinLimit(before: string, after: string, max: number): string {
  let start = 0
  while (start < before.length && before[start] === after[start]) start += 1
  const behind = before.slice(start)
  const end = after.endsWith(behind) ? behind : '' // else something was replaced
  const room = Math.max(0, max - end.length)
  return after.slice(0, room).replace(/[\uD800-\uDBFF]$/, '') + end // no half character
}
