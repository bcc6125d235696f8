/*
 * Tells a signed-in user whether they have accepted the current terms, and records their
 * acceptance. Both calls answer through `status`, which compares the version stored on the user
 * with the one in the settings, so raising that version makes earlier acceptances outdated.
 */
import type { LegalStatus } from '../../src/services/records/account'
import { flag, read, text } from '../core/input.ts'
import type { User } from '../core/people'
import { refuse } from '../core/refusal.ts'
import type { World } from '../world'

export function legalCalls(world: World): void {
  const { http, settings } = world

  function status(user: User): LegalStatus {
    const accepted = user.terms_accepted === settings.terms_version
    // Someone who never accepted gets no `reason`; `outdated` needs an earlier version on record.
    return {
      accepted,
      ...(!accepted && user.terms_accepted && { reason: 'outdated' }),
      ...(settings.upcoming_terms && { upcoming: settings.upcoming_terms }),
    }
  }

  http.signedIn('GET /legal/status', ({ user }) => status(user))

  http.signedIn('POST /legal/accept', ({ user, body }) => {
    const answer = read(body, { terms_version: text(), terms_accepted: flag, is_over_18: flag })
    if (answer.terms_version !== settings.terms_version) refuse('tos_version_mismatch')
    if (!answer.terms_accepted) refuse('terms_not_accepted')
    if (!answer.is_over_18) refuse('age_confirmation_required')
    user.terms_accepted = answer.terms_version
    return status(user)
  })
}
