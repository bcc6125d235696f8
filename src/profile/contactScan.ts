import { loadContacts } from '../platform/contacts'
import { loadDigest } from '../platform/crypto'
import { contactsApi, trackPermission } from '../services/api'
import { ApiError, sessionEnded } from '../services/client'
import type { ContactMatch } from '../services/records/friends'
import { sessionGuard } from '../services/sessionGuard'
import { sanitizeContacts } from './addressBook'
import { deviceDialCode } from './phoneNumbers'

export type ContactScanResult =
  | { status: 'not_verified' | 'unavailable' }
  | { status: 'denied'; canAskAgain: boolean }
  /** `scanned`: how many hashes were sent. */
  | { status: 'ok'; matches: ContactMatch[]; scanned: number }
  /** `retryAt`: an ISO time; null: the server doesn't say. */
  | { status: 'limited'; retryAt: string | null }

/**
 * Looks for people of the address book who use the app. Only hashes leave the device. Rejects when the phone or
 * the server fails; a refusal or the daily limit is a result.
 */
export async function findFriendsInContacts(isPhoneVerified: boolean): Promise<ContactScanResult> {
  if (!isPhoneVerified) return { status: 'not_verified' }
  const addressBook = loadContacts()
  const digest = loadDigest()
  const isMine = sessionGuard()
  if (!addressBook || !digest) return { status: 'unavailable' }

  const { granted, canAskAgain } = await addressBook.requestPermission()
  trackPermission('contacts', granted)
  if (!granted) return { status: 'denied', canAskAgain }

  const { phones, emails } = sanitizeContacts(await addressBook.readAll(), deviceDialCode())
  const [phoneHashes, emailHashes] = await Promise.all([
    Promise.all(phones.map(digest)),
    Promise.all(emails.map(digest)),
  ])
  if (!isMine()) throw sessionEnded() // the next one has friends of their own
  try {
    const { matches } = await contactsApi.sync({ phone_hashes: phoneHashes, email_hashes: emailHashes })
    return { status: 'ok', matches, scanned: phones.length + emails.length }
  } catch (error) {
    if (!(error instanceof ApiError) || error.code !== 'contact_sync_limit') throw error
    const { retryAfter } = error
    const retryAt = retryAfter === undefined ? null : new Date(Date.now() + retryAfter * 1000).toISOString()
    return { status: 'limited', retryAt }
  }
}
