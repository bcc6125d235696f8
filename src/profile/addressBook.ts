import type { Contact } from '../platform/contacts'
import { normalizeAll } from './phoneNumbers'

/** Phone numbers and e-mail addresses together. */
const MAX_SYNC_ITEMS = 2000
const EMAIL_MAX = 254

const LOCAL_PART = /^[a-z0-9!#$%&'*+/=?^_{}~`-]+(\.[a-z0-9!#$%&'*+/=?^_{}~`-]+)*$/
const DOMAIN = /^([a-z0-9]([a-z0-9-]{0,61}[a-z0-9])?\.)+[a-z]{2,63}$/

const SUSPICIOUS = [
  /<\/?[a-z!?]/i,
  /\bjavascript\s*:/i,
  /\bon[a-z]+\s*=/i,
  /\bdata\s*:\s*text\/html/i,
  /[\u202A-\u202E\u2066-\u2069]/, // turn the direction of a text around
]

interface SanitizedContacts {
  phones: string[]
  emails: string[]
  /** How many contacts were left out as suspicious. */
  droppedRecords: number
  /** There were more than `MAX_SYNC_ITEMS`. */
  truncated: boolean
}

/** Lower case and in the form of an address; null: it is none. */
export function cleanEmail(value: unknown): string | null {
  if (typeof value !== 'string') return null
  const address = value.trim().toLowerCase()
  if (address.length > EMAIL_MAX) return null
  const [local = '', domain = '', ...more] = address.split('@')
  return more.length === 0 && LOCAL_PART.test(local) && DOMAIN.test(domain) ? address : null
}

/** Nobody's name or number has markup, scripts or control characters in it: somebody planted them. */
export function isSuspicious(text: string): boolean {
  return SUSPICIOUS.some(pattern => pattern.test(text)) || /\p{Cc}/u.test(text.replace(/[\t\n\r]/g, ''))
}

/** What may be hashed of an address book. The names only tell suspicious contacts. */
export function sanitizeContacts(contacts: readonly Contact[], dialCode: string): SanitizedContacts {
  const numbers: string[] = []
  const addresses = new Set<string>()
  let droppedRecords = 0
  for (const { name, phones, emails } of contacts) {
    const isText = (value: unknown) => typeof value === 'string'
    const phoneTexts = [...phones.map(phone => phone.number), ...phones.map(phone => phone.digits)].filter(
      isText,
    )
    const emailTexts = emails.map(({ email }) => email).filter(isText)
    if ([name ?? '', ...phoneTexts, ...emailTexts].some(isSuspicious)) {
      droppedRecords += 1
      continue
    }
    numbers.push(...phoneTexts)
    for (const text of emailTexts) {
      const address = cleanEmail(text)
      if (address) addresses.add(address)
    }
  }
  const distinct = normalizeAll(numbers, dialCode)
  const phones = distinct.slice(0, MAX_SYNC_ITEMS)
  return {
    phones,
    emails: [...addresses].slice(0, MAX_SYNC_ITEMS - phones.length),
    droppedRecords,
    truncated: distinct.length + addresses.size > MAX_SYNC_ITEMS,
  }
}
