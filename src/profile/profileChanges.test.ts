import { expect, test } from 'vitest'
import type { UserProfile } from '../services/records/profile'
import { formOf, type ProfileForm, profileEditChanged, profilePatch, withEdits } from './profileChanges'

const stored: UserProfile = {
  display_name: 'Noa',
  last_name: 'Levi',
  phone: '052-1234567',
  gender: 'female',
  birth_date: '1995-04-12',
  marital_status: 'married',
  avatar_url: null,
  avatar_pending: false,
  name_pending_review: false,
  is_phone_verified: false,
  activity_check_in_due: false,
}
const form = (change: Partial<ProfileForm> = {}) => ({ ...formOf(stored), ...change })

test.each([
  ['nothing', {}, {}],
  ['only blanks around the name', { displayName: ' Noa ' }, {}],
  ['the last name, emptied', { lastName: ' ' }, { last_name: null }],
  ['the phone, emptied', { phone: '' }, { phone: null }],
  ['the family status, taken back', { familyStatus: null }, { marital_status: null }],
  ['a wrong phone number', { phone: '05' }, null],
])('the profile changes by %s', (_, change, expected) => {
  expect(profilePatch(form(change), stored, '972')).toEqual(expected)
})

test('a profile that is read again keeps what was typed, and brings what another phone has changed', () => {
  const before: UserProfile = { ...stored, gender: null, birth_date: null }
  const typed: ProfileForm = { ...formOf(before), lastName: '', gender: 'male', birthDate: '1990-03-07' }
  const now: UserProfile = { ...before, display_name: 'Noya', last_name: 'Cohen', gender: 'female' }
  expect(withEdits(typed, before, now)).toEqual({
    ...formOf(now),
    lastName: '',
    birthDate: '1990-03-07', // the gender can't be changed any more
  })
})

test('a value that the server leaves out is none', () => {
  const { last_name: _, phone: __, marital_status: ___, ...bare } = stored
  expect(profilePatch(formOf(bare as UserProfile), bare as UserProfile, '972')).toEqual({})
})

test('what was never set can be, once', () => {
  const unset: UserProfile = { ...stored, gender: null, birth_date: null }
  const filled = form({ gender: 'male', birthDate: '1990-03-07' })
  expect(profilePatch(filled, unset, '972')).toEqual({ gender: 'male', birth_date: '1990-03-07' })
  expect(profilePatch(formOf(unset), unset, '972')).toEqual({})
})

test.each([
  ['nothing', {}, ['4'], false],
  ['a wrong phone number, which saving has to tell', { phone: '05' }, ['4'], true],
  ['another age', {}, ['5'], true],
  ['a child without an age', {}, ['4', ''], true],
] as const)('there is something to save: %s', (_, change, ages, expected) => {
  const children = ages.map((ageText, i) => ({ id: String(i), ageText }))
  const changed = profileEditChanged(
    { ...form(change), children },
    { ...stored, children: [{ age: 4 }] },
    '972',
  )
  expect(changed).toBe(expected)
})
