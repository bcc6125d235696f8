/** A reply's body; null when it is not JSON, as that of something between the app and its server. */
export function parseJson(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return null
  }
}
