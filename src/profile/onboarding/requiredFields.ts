import type { Day } from '../../services/records/common'
import type { Gender } from '../../services/records/profile'

const REQUIRED_PROFILE_FIELDS = ['name', 'birthDate', 'gender'] as const
type RequiredField = (typeof REQUIRED_PROFILE_FIELDS)[number]

interface NewProfile {
  name: string
  birthDate: Day | null
  gender: Gender | null
}

export function missingProfileFields(profile: NewProfile): RequiredField[] {
  return REQUIRED_PROFILE_FIELDS.filter(field => !profile[field]?.trim())
}
