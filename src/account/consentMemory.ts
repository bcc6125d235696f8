import { storage } from '../platform/storage'
import { parseJson } from '../services/parseJson'
import { claimsOf } from '../services/tokenClaims'

/**
 * Who has accepted which terms on this phone, so that nobody is asked twice. It knows people by a number made
 * from their address, never the address itself.
 */
export const CONSENT_KEY = 'mevra.device.consent'
const PREFIX = 'ybrol-idamuwp:'

export type ConsentMemory = Record<string, string>

/** A 53-bit hash in hexadecimal, the same for every way of writing an address. */
export function identityKey(email: string): string {
  const text = PREFIX + email.trim().toLowerCase()
  let h1 = 0xdeadbeef
  let h2 = 0x41c6ce57
  for (let index = 0; index < text.length; index += 1) {
    const unit = text.charCodeAt(index)
    h1 = Math.imul(h1 ^ unit, 0x9e3779b1)
    h2 = Math.imul(h2 ^ unit, 0x5f356495)
  }
  h1 = Math.imul(h1 ^ (h1 >>> 16), 0x85ebca6b) ^ Math.imul(h2 ^ (h2 >>> 13), 0xc2b2ae35)
  h2 = Math.imul(h2 ^ (h2 >>> 16), 0x85ebca6b) ^ Math.imul(h1 ^ (h1 >>> 13), 0xc2b2ae35)
  return ((h2 & 0x1fffff) * 2 ** 32 + (h1 >>> 0)).toString(16)
}

/** The address inside a Google token, to look up its consent; the server alone checks the token. */
export function emailFromIdToken(idToken: string): string | null {
  const { email, email_verified: verified } = claimsOf(idToken)
  return typeof email === 'string' && verified !== false ? email : null
}

export function consentRemembered(memory: ConsentMemory, email: string, version: string): boolean {
  return email !== '' && memory[identityKey(email)] === version
}

export function anyConsentRemembered(memory: ConsentMemory, version: string): boolean {
  return Object.values(memory).includes(version)
}

async function load(): Promise<ConsentMemory> {
  const stored = await storage.get(CONSENT_KEY).catch(() => null)
  return Object(parseJson(stored))
}

async function save(memory: ConsentMemory): Promise<void> {
  await storage.set(CONSENT_KEY, JSON.stringify(memory)).catch(() => undefined)
}

export async function hasConsent(email: string, version: string): Promise<boolean> {
  return consentRemembered(await load(), email, version)
}

export async function deviceHasConsent(version: string): Promise<boolean> {
  return anyConsentRemembered(await load(), version)
}

export async function rememberConsent(email: string, version: string): Promise<void> {
  await save({ ...(await load()), [identityKey(email)]: version })
}

export async function forgetConsent(email: string): Promise<void> {
  const { [identityKey(email)]: _, ...others } = await load()
  await save(others)
}
