import type { Translate } from '../../i18n/i18n'
import { codeOf } from '../../services/client'
import { errorMessage } from '../../services/errorMessage'
import type { Id } from '../../services/records/common'

export type NominationErrorKind =
  'overlap' | 'daily_limit' | 'full' | 'not_eligible' | 'exists' | 'gone' | 'other'

const KINDS: Record<string, NominationErrorKind> = {
  activity_time_overlap: 'overlap',
  activity_daily_limit: 'daily_limit',
  group_full: 'full',
  intent_full: 'full',
  not_eligible: 'not_eligible',
  age_incompatible: 'not_eligible',
  already_member: 'not_eligible',
  nomination_exists: 'exists',
  nomination_not_found: 'gone',
  intent_not_found: 'gone',
  nomination_already_handled: 'gone',
}

export function nominationError(error: unknown): NominationErrorKind {
  const code = codeOf(error)
  return code !== null && Object.hasOwn(KINDS, code) ? KINDS[code]! : 'other'
}

export function nominationErrorText(t: Translate, error: unknown): string {
  const kind = nominationError(error)
  return kind === 'other' ? errorMessage(t, error) : t(`nominations.errors.${kind}`)
}

/** Friends who aren't in the activity yet. */
export function nominatableFriends<Friend extends { id: Id }>(
  friends: readonly Friend[],
  { ownerId, memberIds }: { ownerId: Id; memberIds: readonly Id[] },
): Friend[] {
  return friends.filter(({ id }) => id !== ownerId && !memberIds.includes(id))
}
