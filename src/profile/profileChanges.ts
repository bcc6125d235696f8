import type { Day } from '../services/records/common'
import type { Gender, MaritalStatus, ProfilePatch, UserProfile } from '../services/records/profile'
import { type ChildDraft, type ChildInput, childInputs, childrenAllowed, sameChildren } from './family'
import { phonePatch } from './profilePhone'

/** The values of the form in which a profile is edited. */
export interface ProfileForm {
  displayName: string
  lastName: string
  phone: string
  birthDate: Day | null
  gender: Gender | null
  familyStatus: MaritalStatus | null
}

export function formOf(profile: UserProfile): ProfileForm {
  return {
    displayName: profile.display_name,
    lastName: profile.last_name ?? '',
    phone: profile.phone ?? '',
    birthDate: profile.birth_date,
    gender: profile.gender,
    familyStatus: profile.marital_status,
  }
}

/** What the form changes in the profile, and nothing else; null: its phone number is none. */
export function profilePatch(form: ProfileForm, profile: UserProfile, dialCode: string): ProfilePatch | null {
  const phone = phonePatch(form.phone, profile.phone, dialCode)
  if (phone === 'invalid') return null
  const displayName = form.displayName.trim()
  const lastName = form.lastName.trim() || null
  return {
    ...(displayName !== profile.display_name && { display_name: displayName }),
    ...(lastName !== profile.last_name && { last_name: lastName }),
    ...(phone !== 'unchanged' && phone),
    ...(form.birthDate && form.birthDate !== profile.birth_date && { birth_date: form.birthDate }),
    ...(form.gender && form.gender !== profile.gender && { gender: form.gender }),
    ...(form.familyStatus !== profile.marital_status && { marital_status: form.familyStatus }),
  }
}

/** Whether there is anything to save. A wrong phone number or a missing age is: saving tells what is wrong. */
export function profileEditChanged(
  form: ProfileForm & { children: readonly ChildDraft[] },
  stored: UserProfile & { children: readonly ChildInput[] },
  dialCode: string,
): boolean {
  const patch = profilePatch(form, stored, dialCode)
  if (!patch || Object.keys(patch).length > 0) return true
  if (!childrenAllowed(form.familyStatus)) return false
  const children = childInputs(form.children)
  return !children || !sameChildren(children, stored.children)
}
