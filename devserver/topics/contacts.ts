/*
 * Serves the routes that find people through an uploaded address book or through common friends,
 * and the ones that read and set the user's phone. A sync stores the set of hashes per user, and
 * matches are worked out afresh from that set on every request, so later changes to profiles,
 * friendships or dismissals show at once. Both kinds of suggestion pass through isShown. Since
 * world is destructured on entry, friends and preferences must already be on it when contactCalls
 * runs.
 */
import { createHash } from 'node:crypto'
import type { Id } from '../../src/services/records/common'
import type { ContactMatch, PeopleSuggestion } from '../../src/services/records/friends'
import type { PhoneStatus } from '../../src/services/records/profile'
import { list, read, text } from '../core/input.ts'
import type { User } from '../core/people'
import { refuse } from '../core/refusal.ts'
import type { World } from '../world'

const UPLOADS_A_DAY = 3
const MAX_CONTACTS = 2000
const DAY_MS = 86_400_000

const hash = (value: string) => createHash('sha256').update(value).digest('hex')

/** Profiles keep a number as it was typed: 050-1234567. */
function e164(phone: string): string {
  // 050-1234567 becomes 0501234567 and then +972501234567. Only hyphens are stripped, and a number
  // without a leading 0 otherwise passes as it is.
  const digits = phone.replaceAll('-', '')
  return digits.startsWith('0') ? `+972${digits.slice(1)}` : digits
}

/** Finding people by the address book and by common friends. */
export function contactCalls(world: World): void {
  const { http, people, clock, friends, preferences } = world
  const uploads = world.keep(new Map<Id, number[]>())
  const contacts = world.keep(new Map<Id, Set<string>>())
  const dismissed = world.keep(new Set<string>())

  // A block in either direction hides the pair from each other, while a dismissal works one way:
  // the key puts the one who dismissed first.
  const isShown = (user: User, { id }: User) =>
    id !== user.id && !friends.apart(user.id, id) && !dismissed.has(`${user.id} ${id}`)

  function matches(user: User): ContactMatch[] {
    const known = contacts.get(user.id)
    if (!known) return []
    return people
      .all()
      .filter(other => {
        const { phone, is_phone_verified } = other.profile ?? {}
        // An email match is enough by itself, but a phone counts only once verified, so nobody is
        // found by a number they merely typed in. Hashes are compared exactly, so the uploader
        // must hash the same spelling, with phones in the +972 form.
        const isKnown =
          known.has(hash(other.email)) || (is_phone_verified && known.has(hash(e164(phone ?? ''))))
        return other.profile && isKnown && isShown(user, other)
      })
      .map(({ id }) => ({ ...people.person(id), friendship: friends.state(user.id, id) }))
  }

  http.signedIn('POST /contacts/sync', ({ user, body }) => {
    const hashes = (value: unknown) =>
      list(one => (typeof one === 'string' && /^[0-9a-f]{64}$/.test(one) ? one : undefined), 10_000)(value)
    const sent = body as { phone_hashes?: unknown; email_hashes?: unknown } | null
    const [phones, emails] = [hashes(sent?.phone_hashes), hashes(sent?.email_hashes)]
    if (!phones || !emails) refuse('invalid_contacts_payload')
    // The limit covers both lists together and counts duplicates: 1500 phones with 600 emails make
    // 2100 and are refused.
    if (phones.length + emails.length > MAX_CONTACTS) refuse('too_many_contacts')
    // This is a sliding window of 24 hours, not a calendar day. Payloads refused above never reach
    // it and cost no attempt.
    const recent = (uploads.get(user.id) ?? []).filter(time => time > clock.now() - DAY_MS)
    if (recent.length === UPLOADS_A_DAY) {
      // Times are appended in order, so the first is the oldest and the next to lapse. If it was
      // 23 hours ago, retry_after is 3600 seconds.
      refuse('contact_sync_limit', { retry_after: Math.ceil((recent[0]! + DAY_MS - clock.now()) / 1000) })
    }
    uploads.set(user.id, [...recent, clock.now()])
    // A new upload replaces the previous set instead of adding to it.
    contacts.set(user.id, new Set([...phones, ...emails]))
    return { matches: matches(user) }
  })
  http.signedIn('GET /friends/contact-suggestions', ({ user }) => ({
    matches: matches(user).filter(({ friendship }) => friendship !== 'friends'),
  }))
  // The upload times stay, so deleting the contacts does not give back any of the day's syncs.
  http.signedIn('DELETE /friends/contacts', ({ user }) => void contacts.delete(user.id))

  http.signedIn('GET /friends/people-you-may-know', ({ user }) => {
    const own = friends.of(user.id)
    const found = people
      .all()
      .filter(other => isShown(user, other) && friends.state(user.id, other.id) === 'none')
      .filter(({ id }) => preferences.privacy(user.id).suggest_me && preferences.privacy(id).suggest_me)
      .map(
        ({ id }): PeopleSuggestion => ({
          ...people.person(id),
          friendship: 'none',
          reason: 'mutual_friends',
          mutual_friends: friends.of(id).filter(friend => own.includes(friend)).length,
        }),
      )
    return {
      people: found
        .filter(({ mutual_friends }) => mutual_friends > 0)
        .sort((a, b) => b.mutual_friends - a.mutual_friends),
    }
  })
  http.signedIn('POST /friends/suggestions/:id/dismiss', ({ user, params }) => {
    dismissed.add(`${user.id} ${params.id}`)
  })
  http.signedIn('DELETE /friends/suggestions/:id/dismiss', ({ user, params }) => {
    dismissed.delete(`${user.id} ${params.id}`)
  })

  http.signedIn('GET /friends/phone', ({ user }): PhoneStatus => {
    const { phone = null, is_phone_verified = false } = user.profile ?? {}
    return { is_phone_verified, has_phone: phone !== null, phone }
  })
  http.signedIn('POST /friends/phone', ({ user, session, body }) => {
    world.stepUp.require(user, session)
    const { id_token } = read(body, { id_token: text(1, 8000) })
    // Takes a token such as dev:+972501234567, with 8 to 15 digits after the plus, and uses the
    // number in it.
    const phone = /^dev:(\+\d{8,15})$/.exec(id_token)?.[1] ?? refuse('validation_error')
    if (!user.profile) refuse('profile_not_found')
    // When the verified number equals the stored one, the spelling the user typed is kept:
    // 050-1234567 stays so and only becomes verified.
    const isSame = user.profile.phone && e164(user.profile.phone) === phone
    user.profile = {
      ...user.profile,
      phone: isSame ? user.profile.phone : phone,
      is_phone_verified: true,
    }
  })
}
