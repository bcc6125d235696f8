import { readMyActivities } from '../../activities/mine/readMyActivities'
import { api } from '../../services/api'
import { ApiError, sessionEnded } from '../../services/client'
import { isWithin } from '../../services/isWithin'
import { keepText, keptText } from '../../services/keptTexts'
import { numberedRuns } from '../../services/numberedRuns'
import { parseJson } from '../../services/parseJson'
import { invalidateRecentGets } from '../../services/recentGets'
import type { CreatedIntent, IntentDraft } from '../../services/records/activities'
import type { Id } from '../../services/records/common'
import type { MyActivity } from '../../services/records/myActivities'
import { containsSecret } from '../../services/redact'
import { sessionGuard } from '../../services/sessionGuard'
import { overlapConflict } from '../joining/conflicts'
import type { CreateForm } from './createForm'

const KEY = 'mevra.sentActivity'
/** For so long the server may still be at work on what it hasn't answered. */
const MAY_ARRIVE_MS = 2 * 60_000

interface Attempt {
  draft: IntentDraft
  /** The form as it was. */
  sent: CreateForm
}

interface Unanswered extends Attempt {
  at: number
  /** The user's own that can't be what has come of it. Null: they couldn't be read, and nothing can be recognised. */
  others: readonly Id[] | null
  /** Of an earlier run of the app: its user may know since that it is open, and is asked before it gives way. */
  isRecalled?: true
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

/** In place of what the server has refused, so that nobody is kept from publishing. */
const unlessRefused =
  <T>(instead: T) =>
  (error: unknown): T => {
    if (error instanceof ApiError && !error.isNetworkError) return instead
    throw error
  }

function asText(attempts: readonly Unanswered[]): string | null {
  const isStored = attempts.length > 0 && !attempts.some(({ sent }) => containsSecret(sent.details))
  return isStored ? JSON.stringify(attempts) : null
}

async function readOwn(): Promise<readonly Id[]> {
  const { created } = await readMyActivities()
  return created.map(({ id }) => id)
}

/**
 * Opens activities. The server may have opened one although its answer got lost, and some phones send such a call once
 * more by themselves. What an answer leaves open is looked up among the user's activities: nothing is opened twice, and
 * nothing stays open that the user takes for failed.
 */
export function createPublisher() {
  const isMine = sessionGuard()
  const begin = numberedRuns()
  /** The user's own as of the last look at the form. */
  let own: readonly Id[] | null = null
  let unanswered: readonly Unanswered[] = []
  /** The system may end the app before there is an answer, and the form would look as if it had never been sent. */
  const keep = (attempts: readonly Unanswered[]) => {
    if (isMine()) keepText(KEY, asText(attempts))
  }

  async function arrived(attempts: readonly Unanswered[]) {
    if (attempts.length === 0) return []
    invalidateRecentGets() // it may have arrived since the last look
    const { created } = await readMyActivities()
    return created.flatMap(mine => {
      const attempt = attempts.find(
        ({ draft, others }) => others?.includes(mine.id) === false && isLike(mine, draft),
      )
      return attempt ? [{ ...attempt, mine, created: asCreated(mine, attempt.draft) }] : []
    })
  }

  async function open(attempt: Attempt): Promise<CreatedIntent> {
    const before = own ?? (await readOwn().catch(unlessRefused(null)))
    const left = await arrived(unanswered).catch(unlessRefused([]))
    if (left[0] && unanswered.every(one => keyOf(one) === keyOf(attempt))) return left[0].created
    if (!isMine()) throw sessionEnded()

    const { replace_conflict_ids = [], ...draft } = attempt.draft
    // the user is asked about the others
    const empty = left.filter(({ mine, isRecalled }) => !isRecalled && mine.participants.length === 0)
    const given = [...new Set([...replace_conflict_ids, ...empty.map(({ mine }) => mine.id)])]
    const others = before && [...before, ...given, ...left.map(({ mine }) => mine.id)]
    keep([...unanswered, { ...attempt, others, at: Date.now() }])
    try {
      return await api.createIntent({ ...draft, ...(given.length > 0 && { replace_conflict_ids: given }) })
    } catch (error) {
      if (!(error instanceof ApiError) || !isMine()) throw error
      const conflict = overlapConflict(error.details)
      const isNew = conflict?.role === 'owner' && others?.includes(conflict.id) === false
      const isUnclear = error.isNetworkError || error.status >= 500
      if (!isUnclear && !isNew) throw error
      const sent = { ...attempt, others, at: Date.now() }
      const [found] = await arrived([sent]).catch(() => [])
      if (found) return found.created
      if (isUnclear) unanswered = [...unanswered, sent]
      throw error
    }
  }

  /** Nothing is open any more, and the next activity has one more beside it. */
  function settle(): void {
    begin() // a look that is on its way may lack it
    unanswered = []
    keep(unanswered)
    own = null
  }

  return {
    /** Before the user fills in the form. */
    look(): void {
      const isNewest = begin()
      readOwn().then(
        read => {
          if (isNewest()) own = read
        },
        () => undefined, // it is read before anything is sent
      )
    },

    /**
     * Fails as the call does. What has arrived of earlier attempts is this activity, or gives way to it, since the user
     * has changed something: unless somebody has joined it, or the app has ended since.
     */
    async publish(attempt: Attempt): Promise<CreatedIntent> {
      const created = await open(attempt).catch(error => {
        keep(unanswered)
        throw error
      })
      settle()
      return created
    },

    /** What an earlier run of the app has sent without hearing of it. */
    async recall(): Promise<void> {
      const kept = parseJson(await keptText(KEY))
      if (!Array.isArray(kept) || unanswered.length > 0) return
      unanswered = kept.filter(one => one?.sent).map(one => ({ ...one, isRecalled: true }))
    },

    /** The form as it was last sent, if nobody knows what came of it. */
    unanswered: (): CreateForm | undefined => unanswered.at(-1)?.sent,

    /** What has arrived without an answer. Null: nothing, or it is no longer `wanted` once that is known. */
    async findOut(isWanted: () => boolean) {
      if (unanswered.length === 0 || !isMine()) return null
      const [found] = await arrived(unanswered)
      if (!isMine() || !isWanted()) return null
      if (found) settle()
      else {
        unanswered = unanswered.filter(({ at }) => isWithin(MAY_ARRIVE_MS, at, Date.now()))
        keep(unanswered)
      }
      return found ?? null
    },
  }
}
