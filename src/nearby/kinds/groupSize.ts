import type { IntentCategory } from '../../services/records/common'
import type { ActivityKind } from './ideas'

/** The host counts. */
export const GROUP_SIZE_STEPS = [2, 3, 4, 5, 6, 7, 8, 10, 12, 15, 20, 25, 30, 40, 50]
export const APPROVAL_MIN_PARTICIPANTS = 5

/** The neighbour in a list of choices; null at its ends. Whatever isn't in the list steps to the first. */
export function stepOption<T>(options: readonly T[], current: T, delta: number): T | null {
  const place = options.indexOf(current)
  return options[place < 0 ? 0 : place + delta] ?? null
}

/** Others see such an activity once an administrator has let it through. */
export function needsApproval(kind: ActivityKind, size: number): boolean {
  return kind !== 'meetup' || size >= APPROVAL_MIN_PARTICIPANTS
}

export function categoryFor(kind: ActivityKind): IntentCategory | undefined {
  if (kind === 'community') return 'community_volunteer'
  return kind === 'volunteer' ? 'volunteer' : undefined
}

interface Categorised {
  intent_category?: IntentCategory
}

export function isCommunity({ intent_category }: Categorised): boolean {
  return intent_category === 'community_volunteer'
}

export function isVolunteer({ intent_category }: Categorised): boolean {
  return intent_category === 'volunteer'
}
