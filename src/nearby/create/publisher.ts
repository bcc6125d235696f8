import { readMyActivities } from '../../activities/mine/readMyActivities'
import { api } from '../../services/api'
import { ApiError, invalidateRecentGets, sessionEnded } from '../../services/client'
import { isWithin } from '../../services/isWithin'
import type { CreatedIntent, IntentDraft } from '../../services/records/activities'
import type { Id } from '../../services/records/common'
import type { MyActivity } from '../../services/records/myActivities'
import { sessionGuard } from '../../services/sessionGuard'
import { overlapConflict } from '../joining/conflicts'
import type { CreateForm } from './createForm'

/** For so long the server may still be at work on what it hasn't answered. */
const MAY_ARRIVE_MS = 2 * 60_000

interface Attempt {
  draft: IntentDraft
  /** The form as it was. */
  sent: CreateForm
}

/**
 * The same for two attempts at the same activity. Between them the user may have moved, left the screen, or given up
 * something else for it.
 */
function keyOf({ draft, sent }: Attempt): string {
  const { lat, lng, destination, destination_zone_ack, for_wish_of, replace_conflict_ids, ...wanted } = draft
  return JSON.stringify([wanted, sent.destination])
}

/** As far as the user's activities tell: not for whom an activity is, for one. */
function isLike(mine: MyActivity, draft: IntentDraft): boolean {
  return (
    mine.activity_type === draft.activity_type &&
    (mine.visibility === 'public') === (draft.visibility === undefined) &&
    (mine.custom_title ?? '') === (draft.custom_title ?? '') &&
    (mine.description ?? '') === (draft.description ?? '') &&
    mine.max_participants === draft.max_participants &&
    Object.is(Date.parse(mine.starts_at ?? ''), Date.parse(draft.scheduled_at ?? '')) // neither: both now
  )
}

function asCreated(mine: MyActivity, { lat, lng }: IntentDraft): CreatedIntent {
  const status = mine.status === 'published' ? 'approved' : 'pending_review'
  return { ...mine, lat, lng, moderation: { status } }
}

type Known = Pick<ReadonlySet<Id>, 'has'>
/** Where the user's own can't be read, nothing can be recognised. */
const UNREAD: Known = { has: () => true }

/** In place of what the server has refused, so that nobody is kept from publishing. */
const unlessRefused =
  <T>(instead: T) =>
  (error: unknown): T => {
    if (error instanceof ApiError && !error.isNetworkError) return instead
    throw error
  }

async function readOwn(): Promise<ReadonlySet<Id>> {
  const { created } = await readMyActivities()
  return new Set(created.map(({ id }) => id))
}

/**
 * Opens activities. The server may have opened one although its answer got lost, and some phones send such a call once
 * more by themselves. What an answer leaves open is looked up among the user's activities: nothing is opened twice, and
 * nothing stays open that the user takes for failed.
 */
export function createPublisher() {
  const isMine = sessionGuard()
  /** The user's own as of the last look at the form: another one has come from here. */
  let known: Known | null = null
  let unanswered: readonly (Attempt & { at: number })[] = []

  async function arrived(attempts: readonly Attempt[], before: Known) {
    if (attempts.length === 0) return []
    invalidateRecentGets() // it may have arrived since the last look
    const { created } = await readMyActivities()
    return created.flatMap(mine => {
      const attempt = attempts.find(({ draft }) => isLike(mine, draft))
      return attempt && !before.has(mine.id)
        ? [{ created: asCreated(mine, attempt.draft), sent: attempt.sent }]
        : []
    })
  }

  async function open(attempt: Attempt): Promise<CreatedIntent> {
    const before = known ?? (await readOwn().catch(unlessRefused(UNREAD)))
    const left = await arrived(unanswered, before).catch(unlessRefused([]))
    if (left[0] && unanswered.every(one => keyOf(one) === keyOf(attempt))) return left[0].created
    if (!isMine()) throw sessionEnded()

    const { replace_conflict_ids = [], ...draft } = attempt.draft
    const given = [...replace_conflict_ids, ...left.map(({ created }) => created.id)]
    try {
      return await api.createIntent({ ...draft, ...(given.length > 0 && { replace_conflict_ids: given }) })
    } catch (error) {
      if (!(error instanceof ApiError) || !isMine()) throw error
      const conflict = overlapConflict(error.details)
      const isNew = conflict?.role === 'owner' && !before.has(conflict.id)
      const isUnclear = error.isNetworkError || error.status >= 500
      if (!isUnclear && !isNew) throw error
      const others: Known = { has: id => before.has(id) || given.includes(id) }
      const [found] = await arrived([attempt], others).catch(() => [])
      if (found) return found.created
      if (isUnclear) {
        unanswered = [...unanswered, { ...attempt, at: Date.now() }]
        known = before // the user may have looked at the form since, when it was there already
      }
      throw error
    }
  }

  return {
    /** Before the user fills in the form. */
    look(): void {
      readOwn().then(
        own => {
          if (unanswered.length === 0) known = own
        },
        () => undefined, // it is read before anything is sent
      )
    },

    /**
     * Fails as the call does. What has arrived of earlier attempts is this activity, or gives way to it: the user has
     * changed something since.
     */
    async publish(attempt: Attempt): Promise<CreatedIntent> {
      const created = await open(attempt)
      unanswered = []
      known = null
      return created
    },

    /** The form as it was last sent, if nobody knows what came of it. */
    unanswered: (): CreateForm | undefined => unanswered.at(-1)?.sent,

    /** What has arrived without an answer. Null: nothing, or it is no longer `wanted` once that is known. */
    async findOut(isWanted: () => boolean) {
      if (!known || unanswered.length === 0 || !isMine()) return null
      const [found] = await arrived(unanswered, known)
      if (!isMine() || !isWanted()) return null
      unanswered = found ? [] : unanswered.filter(({ at }) => isWithin(MAY_ARRIVE_MS, at, Date.now()))
      if (found) known = null
      return found ?? null
    },
  }
}
