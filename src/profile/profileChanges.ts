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
    birthDate: profile.birth_date ?? null,
    gender: profile.gender ?? null,
    familyStatus: profile.marital_status ?? null,
  }
}

/** For a profile that was read again: what the user has changed in the form stays, as long as it may be changed. */
export function withEdits(form: ProfileForm, before: UserProfile, now: UserProfile): ProfileForm {
  const [last, next] = [formOf(before), formOf(now)]
  const isEdited = (field: keyof ProfileForm) => form[field] !== last[field]
  return {
    displayName: isEdited('displayName') ? form.displayName : next.displayName,
    lastName: isEdited('lastName') ? form.lastName : next.lastName,
    phone: isEdited('phone') ? form.phone : next.phone,
    birthDate: next.birthDate ?? form.birthDate,
    gender: next.gender ?? form.gender,
    familyStatus: isEdited('familyStatus') ? form.familyStatus : next.familyStatus,
  }
}

/** What the form changes in the profile, and nothing else; null: its phone number is none. */
export function profilePatch(form: ProfileForm, profile: UserProfile, dialCode: string): ProfilePatch | null {
  const stored = formOf(profile)
  const phone = phonePatch(form.phone, stored.phone, dialCode)
  if (phone === 'invalid') return null
  const displayName = form.displayName.trim()
  const lastName = form.lastName.trim()
  return {
    ...(displayName !== stored.displayName && { display_name: displayName }),
    ...(lastName !== stored.lastName && { last_name: lastName || null }),
    ...(phone !== 'unchanged' && phone),
    ...(form.birthDate && form.birthDate !== stored.birthDate && { birth_date: form.birthDate }),
    ...(form.gender && form.gender !== stored.gender && { gender: form.gender }),
    ...(form.familyStatus !== stored.familyStatus && { marital_status: form.familyStatus }),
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
