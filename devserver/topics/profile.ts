/*
 * Handles everything users change about themselves: profile, children, interests and photo. The
 * profile and interests live on the user object, while children and photo files have their own
 * maps in the world. Most routes need a profile and get it through `profileOf`, which refuses when
 * there is none. Changes replace the whole profile object instead of editing it, after the checks
 * have passed, so a refused request leaves the old one as it was.
 */
import { randomUUID } from 'node:crypto'
import type { Day, Id } from '../../src/services/records/common'
import {
  type Child,
  INTEREST_LABEL_MAX,
  type Interest,
  MAX_INTERESTS,
  type TagKind,
  type UserProfile,
} from '../../src/services/records/profile.ts'
import { FileReply } from '../core/http.ts'
import { day, list, nullable, oneOf, optional, read, record, text, whole } from '../core/input.ts'
import { emptyProfile, type User } from '../core/people.ts'
import { plainPng, readPhoto } from '../core/picture.ts'
import { refuse } from '../core/refusal.ts'
import type { World } from '../world'
import { SUGGESTIONS } from './suggestions.ts'

const KINDS = ['activity', 'topic_love', 'topic_avoid'] as const
const MARITAL = ['single', 'married', 'divorced', 'widowed'] as const
const NAME_MAX = 40
const CHECK_IN_MS = 7 * 86_400_000
const AVATAR_MIN_PX = 128

/**
 * Counts by the UTC day. Someone born on 1999-02-03 is 25 - 1 = 24 on 2024-02-02 and 25 a day
 * later. Comparing month and day as text works because both are padded with zeros.
 */
function ageOn(birth: Day, now: number): number {
  const today = new Date(now).toISOString()
  return Number(today.slice(0, 4)) - Number(birth.slice(0, 4)) - (today.slice(5, 10) < birth.slice(5) ? 1 : 0)
}

/**
 * An unknown status counts like single. Divorced and widowed people may list children.
 */
function mayHaveChildren({ marital_status }: UserProfile): boolean {
  return marital_status !== null && marital_status !== 'single'
}

export function profileCalls(world: World): void {
  const { http, people, clock, settings } = world
  const children = world.keep(new Map<Id, Child[]>())
  const photos = world.keep(new Map<string, FileReply>())

  const profileOf = (user: User): UserProfile => user.profile ?? refuse('profile_not_found')

  // An absent or empty name passes, as optional fields come through here too. Length is counted in
  // code points, so a letter outside the basic range counts once. The reserved words are refused
  // only as the whole name, in upper or lower case: 'Support' is refused, 'Tal Support' isn't.
  function checkName(name: string | null | undefined): void {
    if (!name) return
    if ([...name].length > NAME_MAX) refuse('field_too_long')
    if (!/^[\p{L}\p{M}\p{N} .,'-]+$/u.test(name)) refuse('invalid_characters')
    if (/^(mevrando|team|support)$/i.test(name)) refuse('reserved_name')
  }

  // A birth date in the future gives a negative age and is refused as invalid, while 0 to 17 gets
  // the separate refusal for being too young.
  function checkBirth(birth: Day | undefined): void {
    if (!birth) return
    const age = ageOn(birth, clock.now())
    if (age < 0 || age > 120) refuse('invalid_birth_date')
    if (age < 18) refuse('age_not_eligible')
  }

  http.signedIn('POST /profiles', ({ user, body }) => {
    // `languages` has to be valid but is taken out here, so it never reaches the stored profile.
    const { languages: _, ...sent } = read(body, {
      display_name: text(),
      last_name: optional(text()),
      phone: optional(text(5, 20)),
      birth_date: day,
      gender: oneOf('male', 'female'),
      marital_status: optional(oneOf(...MARITAL)),
      languages: list(text(2, 3), 1),
    })
    checkName(sent.display_name)
    checkName(sent.last_name)
    checkBirth(sent.birth_date)
    const kept = user.profile ?? emptyProfile(sent.display_name)
    // Posting again starts these three afresh: a last name that isn't sent this time becomes null.
    // The order of the spread matters, as sent values must win over the nulls, and the rest of an
    // earlier profile, such as its photo, is kept.
    const unsaid = { last_name: null, phone: null, marital_status: null }
    user.profile = { ...kept, ...unsaid, ...sent }
    // Children are stored apart from the profile, so they have to be dropped by hand when the new
    // status doesn't allow them.
    if (!mayHaveChildren(user.profile)) children.delete(user.id)
  })

  http.signedIn('GET /profiles/me', ({ user }) => profileOf(user))

  http.signedIn('PATCH /profiles/me', ({ user, body }) => {
    const profile = profileOf(user)
    const patch = read(body, {
      display_name: optional(text()),
      last_name: optional(nullable(text())),
      phone: optional(nullable(text(5, 20))),
      birth_date: optional(day),
      gender: optional(oneOf('male', 'female')),
      marital_status: optional(nullable(oneOf(...MARITAL))),
    })
    if (Object.keys(patch).length === 0) refuse('nothing_to_change')
    // Both fields can be filled in once. Sending the stored value again passes, so a client may
    // send the whole form back.
    for (const key of ['birth_date', 'gender'] as const) {
      if (patch[key] && profile[key] && patch[key] !== profile[key]) refuse('profile_field_locked')
    }
    checkName(patch.display_name)
    checkName(patch.last_name)
    checkBirth(patch.birth_date)
    // a number that was verified says nothing about another one
    const phoneChanged = patch.phone !== undefined && patch.phone !== profile.phone
    // Sending the same number again keeps it verified. A different one, or null, takes the mark
    // away.
    user.profile = { ...profile, ...patch, ...(phoneChanged && { is_phone_verified: false }) }
    if (!mayHaveChildren(user.profile)) children.delete(user.id)
    return { ...user.profile, moderation: { status: 'approved' } }
  })

  http.signedIn('GET /profiles/me/children', ({ user }) => ({ children: children.get(user.id) ?? [] }))
  http.signedIn('PUT /profiles/me/children', ({ user, body }) => {
    // Ages are only converted here and their range is tested on the next line, so that a bad age
    // gets its own refusal. That test compares with undefined because 0 is a valid age.
    const sent = read(body, { children: list(record({ age: value => Number(value) }), 5) }).children
    if (sent.some(({ age }) => whole(0, 18)(age) === undefined)) refuse('invalid_child_age')
    // An empty list skips this check, so clearing the children works whatever the status, and even
    // without a profile.
    if (sent.length > 0 && !mayHaveChildren(profileOf(user))) refuse('children_require_family_status')
    const saved = sent.map(({ age }) => ({ id: randomUUID(), age }))
    children.set(user.id, saved)
    return { children: saved }
  })

  http.signedIn('GET /profiles/me/interests', ({ user, query }) => ({
    interests: user.interests[read(query, { kind: oneOf(...KINDS) }).kind],
  }))
  http.signedIn('PUT /profiles/me/interests', ({ user, body }) => {
    const { kind, interests } = read(body, {
      kind: oneOf(...KINDS),
      interests: list(
        record({ label: text(1, INTEREST_LABEL_MAX), activity_type: nullable(text(1, 40)) }),
        MAX_INTERESTS,
      ),
    })
    // The sent list replaces the old one of this kind, and each interest gets a new id, even one
    // that didn't change.
    user.interests[kind] = interests.map((interest): Interest => ({ id: randomUUID(), ...interest }))
    if (kind === 'activity') planCheckIn(user)
    return { interests: user.interests[kind] }
  })

  // Has to run after the new interests are stored, because it remembers that very array. Each save
  // creates another array, which makes older timers harmless: after saves on Monday and Wednesday,
  // Monday's timer finds a different array and does nothing, and the flag goes up a week after
  // Wednesday. The profile is read again when the timer fires, so edits made in between are kept.
  function planCheckIn(user: User): void {
    const saved = user.interests.activity
    if (user.profile) user.profile = { ...user.profile, activity_check_in_due: false }
    clock.at(clock.now() + CHECK_IN_MS, () => {
      if (user.profile && user.interests.activity === saved) {
        user.profile = { ...user.profile, activity_check_in_due: true }
      }
    })
  }

  http.signedIn('GET /profiles/me/suggestions', ({ query, lang }) => {
    const kind: TagKind = read(query, { kind: oneOf(...KINDS) }).kind
    // A language in the query wins over the one of the request.
    const hebrew = (query.lang ?? lang) === 'he'
    const suggestions = SUGGESTIONS[kind].map(
      ([activity_type, en, he], i): Interest => ({
        id: `${kind}-${i}`,
        label: hebrew ? he : en,
        activity_type,
      }),
    )
    return { suggestions }
  })

  http.signedIn('GET /profiles/me/stats', ({ user }) => world.activities.stats(user.id))

  function setAvatar(user: User, avatar_url: string | null): void {
    const profile = profileOf(user)
    // The previous photo has to be noted before the profile is replaced on the next line. Removing
    // a photo is never pending, even when photos are reviewed.
    user.last_avatar_url = people.person(user.id).avatar_url ?? null
    user.profile = { ...profile, avatar_url, avatar_pending: settings.review_photos && avatar_url !== null }
  }

  http.signedIn('POST /profiles/me/avatar', ({ user, parts }) => {
    const photo = readPhoto(parts, 'avatar')
    // The shorter side decides: 128 by 200 passes, 127 by 200 doesn't.
    if (Math.min(photo.width, photo.height) < AVATAR_MIN_PX) refuse('media_rejected', { reason: 'too_small' })
    // A new name for each upload gives each photo its own address, so a changed photo is never
    // mistaken for the one before.
    const name = randomUUID()
    photos.set(name, new FileReply(photo.type, photo.data))
    setAvatar(user, `/media/photos/${name}`)
    const { avatar_url, avatar_pending } = profileOf(user)
    return { avatar_url, avatar_pending }
  })
  http.signedIn('POST /profiles/me/avatar/google', ({ user }) => setAvatar(user, '/media/google.png'))
  http.signedIn('DELETE /profiles/me/avatar', ({ user }) => setAvatar(user, null))

  // These two answer without a signed-in user, so the address alone is enough to load a picture.
  http.outside('GET /media/photos/:name', ({ params }) => photos.get(params.name!) ?? refuse('not_found'))
  http.outside('GET /media/google.png', () => new FileReply('image/png', plainPng(256, 256, [66, 133, 244])))
}
