/** What the log may hold of a request or a reply, and the search for secrets in any text. */

export interface SecretFinding {
  type: string
  /** `mask`: it only looks random, and so may be harmless. */
  severity: 'block' | 'mask'
  start: number
  end: number
}

export const REDACTED = '[REDACTED_SECRET]'

/** In this order: what overlaps an earlier finding is dropped. */
const RULES: [type: string, pattern: RegExp][] = [
  ['private_key', /-----BEGIN (?:(?:RSA|EC|DSA|OPENSSH|PGP|ENCRYPTED) )?PRIVATE KEY(?: BLOCK)?-----/g],
  ['aws_access_key', /\b(?:AKIA|ASIA|AGPA|AIDA|AROA|ANPA)[A-Z0-9]{16}\b/g],
  ['aws_secret_key', /\baws_?secret(?:_access)?_?key\b['"]?\s*[:=]\s*['"]?[A-Za-z0-9/+=]{40}\b/gi],
  ['google_api_key', /\bAIza[A-Za-z0-9_-]{35}(?![A-Za-z0-9_-])/g],
  ['google_oauth_secret', /\bGOCSPX-[A-Za-z0-9_-]{20,}/g],
  ['github_token', /\b(?:gh[pousr]_[A-Za-z0-9]{36,255}|github_pat_[A-Za-z0-9_]{22,255})\b/g],
  ['slack_token', /\bxox[abeprs]-[A-Za-z0-9-]{10,}/g],
  ['stripe_key', /\b[sr]k_(?:live|test)_[A-Za-z0-9]{16,}\b/g],
  ['openai_key', /\bsk-(?:proj-|ant-)?[A-Za-z0-9_-]{20,}\b/g],
  ['jwt', /\beyJ[A-Za-z0-9_-]{8,}\.eyJ[A-Za-z0-9_-]{8,}\.[A-Za-z0-9_-]{8,}/g],
  [
    'connection_string',
    /\b(?:postgres(?:ql)?|mysql|mariadb|mongodb(?:\+srv)?|rediss?|amqps?|mssql|sqlserver|s?ftp|https?):\/\/[^\s:@/]+:[^\s@/]+@\S*/gi,
  ],
  ['auth_header', /\b(?:Authorization:\s*)?(?:Bearer|Basic)\s+[A-Za-z0-9\-._~+/]{20,}=*/g],
  [
    'password_assignment',
    /(?<!\w)(?:password|passwd|pwd|api[_-]?key|access[_-]?token|auth[_-]?token|client[_-]?secret|סיסמה|סיסמא)\s*[:=]\s*['"]?[^\s'"]{6,}/gi,
  ],
  [
    'password_assignment',
    /(?<!\w)(?:pass|secret)\s*[:=]\s*['"]?(?=[^\s'"]*\p{L})(?=[^\s'"]*[0-9])[^\s'"]{8,}/giu,
  ],
]

/** As "pwd:123456". */
const SHORTEST_SECRET = 10

const RANDOM_LOOKING = /[A-Za-z0-9+/=_-]{32,}/g
const RANDOM_ENTROPY = 4
const WEB_ADDRESS = /\bhttps?:\/\/\S*/gi
const UUID = /^[0-9a-f]{8}(?:-[0-9a-f]{4}){3}-[0-9a-f]{12}$/i
/** Most texts of a reply are ids and moments; no rule can find anything in them. */
const ID_OR_MOMENT =
  /^(?:[0-9a-f]{8}(?:-[0-9a-f]{4}){3}-[0-9a-f]{12}|\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d(?:\.\d{3})?Z)$/i

/** Bits per character. */
export function shannonEntropy(text: string): number {
  const counts = new Map<string, number>()
  for (let at = 0; at < text.length; at += 1) {
    const character = text.charAt(at)
    counts.set(character, (counts.get(character) ?? 0) + 1)
  }
  let bits = 0
  for (const count of counts.values()) bits -= (count / text.length) * Math.log2(count / text.length)
  return bits
}

function looksRandom(run: string): boolean {
  return !UUID.test(run) && /\d/.test(run) && /[A-Za-z]/.test(run) && shannonEntropy(run) >= RANDOM_ENTROPY
}

const spanOf = (match: RegExpExecArray) => ({ start: match.index, end: match.index + match[0].length })

function findKnownSecrets(text: string): SecretFinding[] {
  const findings: SecretFinding[] = []
  for (const [type, pattern] of RULES) {
    for (const match of text.matchAll(pattern)) {
      const span = spanOf(match)
      if (!overlaps(span, findings)) findings.push({ type, severity: 'block', ...span })
    }
  }
  return findings
}

function overlaps(span: { start: number; end: number }, others: { start: number; end: number }[]): boolean {
  return others.some(other => span.start < other.end && other.start < span.end)
}

/** Every secret in a text, in the order of their places. */
export function scanText(text: string): SecretFinding[] {
  if (text.length < SHORTEST_SECRET || ID_OR_MOMENT.test(text)) return []
  const findings = findKnownSecrets(text)
  const candidates = [...text.matchAll(RANDOM_LOOKING)]
  if (candidates.length > 0) {
    const exempt = [...findings, ...[...text.matchAll(WEB_ADDRESS)].map(spanOf)]
    for (const candidate of candidates) {
      const span = spanOf(candidate)
      if (!overlaps(span, exempt) && looksRandom(candidate[0])) {
        findings.push({ type: 'high_entropy', severity: 'mask', ...span })
      }
    }
  }
  return inOrder(findings)
}

const inOrder = (findings: SecretFinding[]) => findings.sort((a, b) => a.start - b.start)

export function containsSecret(text: string): boolean {
  return scanText(text).length > 0
}

export function findingTypes(text: string): string[] {
  return [...new Set(scanText(text).map(finding => finding.type))]
}

export function dlpVerdict(text: string): 'block' | 'mask' | 'allow' {
  const findings = scanText(text)
  if (findings.some(finding => finding.severity === 'block')) return 'block'
  return findings.length > 0 ? 'mask' : 'allow'
}

function withoutFindings(text: string, findings: SecretFinding[]): string {
  let clean = ''
  let from = 0
  for (const { start, end } of findings) {
    clean += text.slice(from, start) + REDACTED
    from = end
  }
  return clean + text.slice(from)
}

export function sanitizeText(text: string): string {
  return withoutFindings(text, scanText(text))
}

/** For texts full of harmless names that look random, as the library paths of a native crash. */
export function sanitizeKnownSecrets(text: string): string {
  return withoutFindings(text, inOrder(findKnownSecrets(text)))
}

// What goes into the log

const words = (text: string) => new Set(text.trim().split(/\s+/))

const HIDDEN_HEADERS = words('authorization cookie x-admin-token x-install-id')

const SECRET_KEYS = words(`
  code token refresh_token access_token push_token password secret jwt otp dev_code idtoken id_token appeal_token
  mfa_token nonce pin recovery_codes otpauth_url zip_password payload share_url ble_token ble_seen
`)

const PERSONAL_KEYS = words(`
  phone_number phone hashes phone_hashes email_hashes birth_date body email google_profile q query
  lat lng latitude longitude from_lat from_lng accuracy_m destination_lat destination_lng coordinates bbox
  city email_masked
  display_name last_name name given_name family_name sender_name host_name from_name group_name friend_name
  destination_name subtitle label title custom_title description transcript tags children file_name
`)

/** Typed by a user when they are texts; records of the same name hold ids and codes that the log needs. */
const TYPED_KEYS = words('details message response')

const MAX_DEPTH = 4
const MAX_ELEMENTS = 20
const MAX_LENGTH = 200

export function redactHeaders(headers: Record<string, string>): Record<string, string> {
  return Object.fromEntries(
    Object.entries(headers).map(([name, value]) => {
      if (!HIDDEN_HEADERS.has(name.toLowerCase())) return [name, value]
      const scheme = /^(Bearer|Basic)\s/i.exec(value)?.[1]
      return [name, scheme ? `${scheme} [redacted ${value.length - scheme.length - 1} chars]` : '[redacted]']
    }),
  )
}

/** A copy for the log, without secrets and personal data, and never long. */
export function redactBody(value: unknown, depth = 0): unknown {
  if (typeof value === 'string') {
    const clean = sanitizeText(value)
    return clean.length > MAX_LENGTH ? `${clean.slice(0, MAX_LENGTH)}… [${clean.length} chars]` : clean
  }
  if (value === null || typeof value !== 'object') return value
  if (Array.isArray(value)) {
    if (depth >= MAX_DEPTH) return `[array(${value.length})]`
    const shown = value.slice(0, MAX_ELEMENTS).map(element => redactBody(element, depth + 1))
    return value.length > MAX_ELEMENTS ? [...shown, `… +${value.length - MAX_ELEMENTS} more`] : shown
  }
  if (depth >= MAX_DEPTH) return '[object]'
  return Object.fromEntries(
    Object.entries(value).map(([key, field]) => [key, redactField(key.toLowerCase(), field, depth)]),
  )
}

function redactField(key: string, value: unknown, depth: number): unknown {
  if (value === null || value === undefined) return value
  if (SECRET_KEYS.has(key)) return '[redacted]'
  const isText = typeof value === 'string'
  if (PERSONAL_KEYS.has(key) || (isText && TYPED_KEYS.has(key))) {
    return isText ? `[redacted ${value.length} chars]` : '[redacted]'
  }
  return redactBody(value, depth + 1)
}

/**
 * The path of a call for the log. Our own words and ids stay; codes, texts and the values of a query, which may tell
 * where somebody is, do not.
 */
export function redactPath(path: string): string {
  const [route = '', query] = path.split('?')
  const segments = route.split('/').map((segment, at, all) => {
    const isOurs = /^[a-z0-9_-]*$/.test(segment) && all[at - 1] !== 'share'
    return isOurs ? segment : '[redacted]'
  })
  const names = query?.split('&').map(entry => `${entry.split('=')[0]}=…`)
  return segments.join('/') + (names ? `?${names.join('&')}` : '')
}
