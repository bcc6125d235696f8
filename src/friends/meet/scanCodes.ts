/** 12 symbols lead to an activity, 10 to a friend. */
export type ScanResult = { kind: 'activity' | 'friend'; code: string } | { kind: 'invalid' }

/** No letter or digit that is taken for another one when read aloud. */
const SYMBOLS = /^[2-9A-HJKMNP-Z]+$/
const LONGEST = 200
const SHARE_LINK = /^https?:\/\/[^/\s?#]+\/a\/([A-Za-z\d]{12})\/?(?:[?#]\S*)?$/
const APP_LINK = /^mevra:\/\/(activity|friend)\/([A-Za-z\d]+)$/
const KINDS: Record<number, 'activity' | 'friend'> = { 10: 'friend', 12: 'activity' }

/** What a QR code says, or what was typed: a code of this app alone or in a link. Everything else is none of ours. */
export function classifyScan(text: unknown): ScanResult {
  if (typeof text !== 'string' || text.length > LONGEST) return { kind: 'invalid' }
  const trimmed = text.trim()
  const shared = SHARE_LINK.exec(trimmed)?.[1]
  const [, wanted, linked] = shared ? [null, 'activity', shared] : (APP_LINK.exec(trimmed) ?? [])
  const code = (linked ?? trimmed).toUpperCase()
  const kind = KINDS[code.length]
  if (!kind || !SYMBOLS.test(code) || (wanted && wanted !== kind)) return { kind: 'invalid' }
  return { kind, code }
}

/** What stays of a code that is being typed or pasted. */
export function filterTypedCode(text: string, longest = 12): string {
  return text
    .replace(/[^A-Za-z\d]/g, '')
    .toUpperCase()
    .slice(0, longest)
}
