import type { Stop } from '../../platform/once'
import { isWithin } from '../../services/isWithin'
import { createLoader } from '../../services/loader'
import type { Id } from '../../services/records/common'
import type { MyActivity } from '../../services/records/myActivities'
import { createStore } from '../../services/store'
import { getLiveModal, setLiveModal } from '../../shell/realtime/liveModal'
import { onComeback } from '../../ui/comeback'
import { readMyActivities } from '../mine/readMyActivities'
import { type AutoOpened, loadAutoOpened, withAutoOpened } from './autoOpened'

const REFRESH_MS = 60_000
const COMEBACKS_APART_MS = 15_000

/** The first that happens now, with somebody else in it, and hasn't opened by itself before. */
export function pickAutoOpen(
  activities: readonly MyActivity[],
  myUserId: Id,
  opened: AutoOpened,
): Id | undefined {
  return activities.find(
    ({ id, live, owner, participants }) =>
      live && !Object.hasOwn(opened, id) && [owner, ...participants].some(person => person.id !== myUserId),
  )?.id
}

/** The user's activities, for the map of the one that happens now. */
export function createLiveMeetups(myUserId: Id) {
  const mine = createStore<readonly MyActivity[]>([])
  let opened: AutoOpened | null = null

  const loader = createLoader(async isCurrent => {
    opened ??= await loadAutoOpened(myUserId)
    const shown = getLiveModal()
    const reply = await readMyActivities()
    if (!isCurrent()) return
    const activities = [...reply.created, ...reply.joined]
    mine.set(activities)
    // one that was opened while the list was on its way may be too new for it
    const isGone = shown === getLiveModal() && !activities.some(({ id }) => id === shown)
    if (shown && isGone) setLiveModal(null)
  })
  const look = () => void loader.load().catch(() => undefined) // the old list is better than none

  function remember(id: Id): void {
    if (opened && !Object.hasOwn(opened, id)) opened = withAutoOpened(myUserId, opened, id)
  }

  return {
    use: mine.use,
    look,

    /** What the user has seen doesn't open by itself: closed, it would come back and share their position again. */
    remember,

    /** Reads the list now and then, and when the app comes back, whatever screen is in front. Gives what ends it. */
    start(): Stop {
      const timer = setInterval(look, REFRESH_MS)
      let toldAt = 0
      const stop = onComeback(() => {
        if (isWithin(COMEBACKS_APART_MS, toldAt, Date.now())) return
        loader.load().then(
          () => {
            toldAt = Date.now()
          },
          () => undefined, // the next comeback tries again
        )
      })
      return () => {
        clearInterval(timer)
        stop()
        loader.drop()
      }
    },

    hasNext: () => opened !== null && pickAutoOpen(mine.get(), myUserId, opened) !== undefined,

    /** Never above another one: that has its turn after a later look. */
    openNext(): void {
      if (!opened || getLiveModal()) return
      const id = pickAutoOpen(mine.get(), myUserId, opened)
      if (!id) return
      remember(id)
      setLiveModal(id)
    },
  }
}
