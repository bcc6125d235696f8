/** What a web token says of itself; empty when it can't be read. Nothing is proved by it: the server checks tokens. */
export function claimsOf(token: string): Record<string, unknown> {
  try {
    const payload = token.split('.')[1] ?? ''
    const bytes = atob(payload.replace(/-/g, '+').replace(/_/g, '/'))
    const text = new TextDecoder().decode(Uint8Array.from(bytes, byte => byte.charCodeAt(0)))
    return Object(JSON.parse(text))
  } catch {
    return {}
  }
}
