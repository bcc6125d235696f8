import type { Id } from '../../src/services/records/common'
import { dayOf } from '../core/days.ts'
import { id, nullable, optional, read, record, text } from '../core/input.ts'
import type { User } from '../core/people'
import { refuse } from '../core/refusal.ts'
import type { World } from '../world'
import type { Activity } from './activities'

const IDEAS_A_DAY = 3
const REVIEW_MS = 30 * 86_400_000

const details = record({ version: text(0, 100), os: text(0, 100), model: nullable(text(0, 200)) })

export function supportCalls(world: World): void {
  const { http, clock } = world
  const ideas = world.keep(new Map<Id, string[]>())

  http.signedIn(
    'POST /support/app-report',
    ({ body }) => void read(body, { message: optional(text()), details }),
  )
  http.signedIn(
    'POST /support/crash-report',
    ({ body }) =>
      void read(body, { details, error: record({ message: text(0, 10_000) }), occurred_at: text() }),
  )

  function rejected(user: User, intentId: string | undefined): Activity {
    const activity = world.activities.get(intentId ?? '')
    const isOpen =
      activity?.host === user.id &&
      activity.moderation === 'rejected' &&
      clock.now() < activity.created_at + REVIEW_MS
    return isOpen ? activity : refuse('not_found')
  }
  http.signedIn('GET /support/review-request/:id', ({ user, params }) => {
    const { reason_label, review_requested } = rejected(user, params.id)
    return { reason_label, requested: review_requested }
  })
  http.signedIn('POST /support/review-request', ({ user, body }) => {
    const { intent_id } = read(body, { intent_id: id, message: optional(text()), details })
    const activity = rejected(user, intent_id)
    if (activity.review_requested) refuse('review_requested')
    activity.review_requested = true
  })

  http.signedIn('POST /feedback/ideas', ({ user, body, zone }) => {
    const idea = read(body, { body: text(0, 100_000) }).body
    if ([...idea].length < 5) refuse('idea_too_short')
    if ([...idea].length > 500) refuse('idea_too_long')
    const today = dayOf(clock.now(), zone)
    const sent = (ideas.get(user.id) ?? []).filter(day => day === today)
    if (sent.length === IDEAS_A_DAY) refuse('idea_limit_reached', { retry_after: 3600 })
    ideas.set(user.id, [...sent, today])
  })
  http.signedIn(
    'POST /feedback/card-dismissed',
    ({ body }) => void read(body, { activity_type: text(2, 40) }),
  )
}
