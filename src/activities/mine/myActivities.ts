import { t } from '../../i18n/i18n'
import { ApiError } from '../../services/client'
import { errorMessage } from '../../services/errorMessage'
import { numberedRuns } from '../../services/numberedRuns'
import type { Id } from '../../services/records/common'
import type { MyActivities } from '../../services/records/myActivities'
import { sessionGuard } from '../../services/sessionGuard'
import { createStore } from '../../services/store'
import { showError } from '../../ui/popups'
import { loadOffline, type OfflineCopy, saveOffline, stillCurrent } from './offlineCopy'
import { readMyActivities } from './readMyActivities'

const COPY = 'activities'
const HANDED_OVER = 'handedOver'

export interface ShownActivities {
  mine: MyActivities | null
  /** The moment for which it holds: what happens now, and what is today. */
  at: number
  /** When the copy was made that stands in for the server's answer; null: this is the server's. */
  savedAt: number | null
  /** Why the last load failed. */
  error: string | null
  /** Messages that have come since, by their chat room. */
  unread: Readonly<Record<Id, number>>
  /**
   * Activities that the user steps down from, while their members are asked who takes over. The server doesn't say so,
   * but a new host or the cancellation takes them out of its list, and without members nobody is asked.
   */
  handedOver: readonly Id[]
}

const NOTHING: ShownActivities = {
  mine: null,
  at: 0,
  savedAt: null,
  error: null,
  unread: {},
  handedOver: [],
}

/** Everything that a user hosts, joined, asked for or finished; without a connection, what the phone has kept. */
export function createMyActivities(userId: Id) {
  const shown = createStore(NOTHING)
  const begin = numberedRuns()
  const isMine = sessionGuard() // what comes after a sign-out must not be kept
  /** When the server has said what is shown. */
  let saidAt = 0
  const change = (part: Partial<ShownActivities>) => shown.set({ ...shown.get(), ...part })

  const handovers = loadOffline(userId, HANDED_OVER).then(copy => {
    if (Array.isArray(copy?.value)) change({ handedOver: copy.value })
  })

  function setHandedOver(handedOver: readonly Id[]): void {
    if (handedOver.length === shown.get().handedOver.length) return
    change({ handedOver })
    void saveOffline(userId, HANDED_OVER, handedOver)
  }

  async function load(quietly = false): Promise<void> {
    const isNewest = begin()
    const isWanted = () => isNewest() && isMine()
    try {
      const mine = await readMyActivities()
      await handovers
      if (!isWanted()) return
      saidAt = Date.now()
      change({ mine, at: saidAt, savedAt: null, error: null, unread: {} })
      const isAsked = (id: Id) =>
        mine.created.some(activity => activity.id === id && activity.participants.length > 0)
      setHandedOver(shown.get().handedOver.filter(isAsked))
      void saveOffline(userId, COPY, mine)
    } catch (error) {
      const isOffline = error instanceof ApiError && error.isNetworkError
      const copy = isOffline ? await loadOffline(userId, COPY) : null
      if (!isWanted()) return
      const kept = copy && keptActivities(copy, Date.now())
      if (kept) {
        saidAt = copy.savedAt
        return change(kept)
      }
      const message = errorMessage(t, error)
      change({ at: Date.now(), error: message }) // what is shown stays, and days count from today
      if (!quietly) showError(message)
    }
  }

  return {
    get: shown.get,
    use: shown.use,
    /** Never fails. With `quietly` nobody has asked, and a failure is not told. */
    load,

    /**
     * What the user has just done shows at once, and also when the list can't be read again. `settle` gives the
     * parts that are different now.
     */
    async settled(settle: (mine: MyActivities) => Partial<MyActivities>): Promise<void> {
      if (!isMine()) return
      const { mine: before } = shown.get()
      if (before) {
        const mine = { ...before, ...settle(before) }
        change({ mine })
        void saveOffline(userId, COPY, mine, saidAt)
      }
      await load()
    },

    /** The user steps down from an activity that has members. */
    handOver(id: Id): void {
      if (isMine()) setHandedOver([...new Set([...shown.get().handedOver, id])])
    },

    countMessage(roomId: Id): void {
      const { mine, unread } = shown.get()
      const isKnown = [...(mine?.created ?? []), ...(mine?.joined ?? [])].some(({ id }) => id === roomId)
      if (isKnown) change({ unread: { ...unread, [roomId]: (unread[roomId] ?? 0) + 1 } })
    },

    /** Nobody looks any more: what is on its way is void. */
    stop: () => void begin(),
  }
}

export type MyActivitiesStore = ReturnType<typeof createMyActivities>

function keptActivities({ value, savedAt }: OfflineCopy, at: number): Partial<ShownActivities> | null {
  const { created, joined, requested = [], history, limits }: Partial<MyActivities> = Object(value)
  const isWhole = [created, joined, requested, history].every(Array.isArray) && limits
  if (!created || !joined || !isWhole) return null
  const mine: MyActivities = {
    ...(value as MyActivities),
    created: stillCurrent(created, at),
    joined: stillCurrent(joined, at),
    requested: stillCurrent(requested, at),
  }
  return { mine, at, savedAt, error: null }
}
