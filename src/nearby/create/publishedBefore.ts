import { readMyActivities } from '../../activities/mine/readMyActivities'
import { ApiError } from '../../services/client'
import type { CreatedIntent, Destination, IntentDraft } from '../../services/records/activities'
import type { Id } from '../../services/records/common'
import { overlapConflict } from '../joining/conflicts'

/**
 * The same for two attempts at the same activity. Between them the user may have moved, left the screen, or given up
 * something else for it.
 */
export function attemptKey(draft: IntentDraft, picked: Destination | null): string {
  const { lat, lng, destination, destination_zone_ack, for_wish_of, replace_conflict_ids, ...wanted } = draft
  return JSON.stringify([wanted, picked])
}

/**
 * Where an attempt whose answer got lost has arrived all the same, the next one collides with it. Gives that activity;
 * null when another one is in the way. `known` was there before: much like the new one, but perhaps for more people.
 */
export async function publishedBefore(
  draft: IntentDraft,
  refusal: unknown,
  known: Id | undefined,
): Promise<CreatedIntent | null> {
  const conflict = refusal instanceof ApiError ? overlapConflict(refusal.details) : null
  if (conflict?.role !== 'owner' || conflict.id === known) return null
  const mine = await readMyActivities().catch(() => null)
  const found = mine?.created.find(({ id }) => id === conflict.id)
  if (!found) return null
  const isSame =
    found.activity_type === draft.activity_type &&
    found.visibility === (draft.visibility ?? 'public') &&
    (found.custom_title ?? '') === (draft.custom_title ?? '') &&
    (found.description ?? '') === (draft.description ?? '') &&
    found.max_participants === draft.max_participants &&
    Object.is(Date.parse(found.starts_at ?? ''), Date.parse(draft.scheduled_at ?? '')) // neither: both now
  if (!isSame) return null
  const status = found.status === 'published' ? 'approved' : 'pending_review'
  return { ...found, lat: draft.lat, lng: draft.lng, moderation: { status } }
}
