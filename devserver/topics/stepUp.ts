/*
 * Asks a signed-in user for a fresh e-mailed code before a risky change. The request call sends
 * the code, the verify call marks the session as stepped up for five minutes, and require lets
 * other calls through only while that mark holds.
 */
import type { StepUpSent } from '../../src/services/records/account'
import type { Id } from '../../src/services/records/common'
import { read, text } from '../core/input.ts'
import type { Session, User } from '../core/people'
import { refuse } from '../core/refusal.ts'
import { limitTries } from '../core/tries.ts'
import type { World } from '../world'
import { maskEmail } from './secondFactor.ts'

const HOLDS_MS = 300_000
const CODE_MS = 600_000
const NEXT_CODE_MS = 30_000
const LOCK_MS = 60_000

/** The e-mailed code that the riskier settings ask for. */
export function stepUp(world: World) {
  const { http, clock, codes } = world
  const sent = world.keep(new Map<Id, { code: string; at: number }>())
  const tries = limitTries(world, 'step_up_locked', LOCK_MS)

  http.signedIn('POST /users/me/step-up/request', ({ user }): StepUpSent => {
    if (!user.email) refuse('no_email_on_file')
    tries.refuseLocked(user.id)
    // Counted from the last code sent: after 10 s the wait is 20,000 and retry_after 20.
    const wait = (sent.get(user.id)?.at ?? 0) + NEXT_CODE_MS - clock.now()
    if (wait > 0) refuse('rate_limited', { retry_after: Math.ceil(wait / 1000) })
    sent.set(user.id, { code: codes.send('step_up', user.email), at: clock.now() })
    return { email_masked: maskEmail(user.email) }
  })

  http.signedIn('POST /users/me/step-up/verify', ({ user, session, body }) => {
    const { code } = read(body, { code: text(6, 6) })
    tries.refuseLocked(user.id)
    const wanted = sent.get(user.id)
    if (!wanted || wanted.at + CODE_MS <= clock.now()) refuse('step_up_expired')
    if (wanted.code !== code) tries.wrong(user.id, 'step_up_invalid')
    tries.right(user.id)
    // The code works once. The time of sending goes with it, so a new code can be requested at
    // once.
    sent.delete(user.id)
    // Only this session is raised; the user's other sessions must do their own step-up.
    session.stepped_up_until = clock.now() + HOLDS_MS
  })

  return {
    // Returns nothing and throws on refusal, so it has to run before the change it guards.
    require(user: User, session: Session): void {
      if (session.stepped_up_until > clock.now()) return
      refuse('step_up_required', { email_masked: maskEmail(user.email) })
    },
  }
}

export type StepUp = ReturnType<typeof stepUp>
