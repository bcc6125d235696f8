import type { Id } from '../../services/records/common'
import type { JoinRequest } from '../../services/records/joining'
import type { MeetupEnded } from '../../services/records/socket'
import { onSignOut } from '../../services/resets'
import { createStore } from '../../services/store'

/** For how long the first tab says so. */
export const ENDED_TOAST_MS = 3500

/** Leaving ends a meetup only for somebody who was in it. */
export function endedByMyLeave(
  intentId: Id,
  myUserId: Id,
  statusBefore: JoinRequest['status'] | undefined,
  now: Date,
): MeetupEnded | null {
  if (statusBefore !== 'accepted') return null
  return {
    room_id: intentId,
    intent_id: intentId,
    reason: 'left',
    ended_by: myUserId,
    ended_at: now.toISOString(),
  }
}

/** One end of one meetup, however often it is told; a later word only corrects why it ended. */
export function nextFeedbackPrompt(current: MeetupEnded | null, next: MeetupEnded): MeetupEnded {
  if (current?.intent_id !== next.intent_id) return next
  if (current.reason === next.reason) return current
  return { ...current, reason: next.reason, ended_by: next.ended_by }
}

export function endedToastKind(ended: MeetupEnded, myUserId: Id): 'left' | 'cancelledByMe' | 'cancelled' {
  if (ended.reason === 'left') return 'left'
  return ended.ended_by === myUserId ? 'cancelledByMe' : 'cancelled'
}

/** The live activities of the nearby list, without the one that has ended. */
export function focusAfterMeetupEnded<Focus extends { intent_ids: Id[] }>(
  focus: Focus | null | undefined,
  ended: MeetupEnded,
): Focus | null {
  const intent_ids = focus?.intent_ids.filter(id => id !== ended.intent_id) ?? []
  return focus && intent_ids.length > 0 ? { ...focus, intent_ids } : null
}

// Nobody rates the companions of a meetup that didn't take place

const ENDED_EARLY_MAX = 100
const endedEarly = createStore<ReadonlySet<Id>>(new Set())
onSignOut(endedEarly.reset)

export const getEndedEarly = endedEarly.get
export const subscribeEndedEarly = endedEarly.subscribe

export function markEndedEarly(intentId: Id): void {
  const ids = endedEarly.get()
  if (!ids.has(intentId)) endedEarly.set(new Set([...ids, intentId].slice(-ENDED_EARLY_MAX)))
}

/** Whoever left and was accepted again takes part after all. */
export function markRejoined(requests: readonly JoinRequest[]): void {
  const ids = new Set(endedEarly.get())
  for (const { status, intent_id } of requests) {
    if (status === 'accepted') ids.delete(intent_id)
  }
  if (ids.size < endedEarly.get().size) endedEarly.set(ids)
}

export function ratablePrompts<Prompt extends { intent_id: Id }>(
  prompts: Prompt[],
  ended: ReadonlySet<Id>,
): Prompt[] {
  return prompts.filter(({ intent_id }) => !ended.has(intent_id))
}
