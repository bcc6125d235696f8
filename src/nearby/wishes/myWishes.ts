import { useCallback } from 'react'
import { t } from '../../i18n/i18n'
import { wishesApi } from '../../services/api'
import { errorMessage } from '../../services/errorMessage'
import { numberedRuns } from '../../services/numberedRuns'
import type { ActivityType } from '../../services/records/common'
import type { Wish, WishBody } from '../../services/records/joining'
import { onSignOut } from '../../services/resets'
import { sessionGuard } from '../../services/sessionGuard'
import { createStore } from '../../services/store'
import { showError } from '../../ui/popups'
import { useFresh } from '../../ui/useFresh'
import { useNow } from '../../ui/useNow'
import { liveWishes } from './wishRules'

const CLOCK_MS = 30_000

const wishes = createStore<Wish[]>([])
export const myWishes = wishes.get
const begin = numberedRuns()
const without = (activityType: ActivityType) =>
  wishes.get().filter(({ activity_type }) => activity_type !== activityType)

/** The server is being told to forget them: a list that it sends meanwhile may still hold them. */
const stopping = new Set<ActivityType>()

export async function reloadMyWishes(): Promise<void> {
  const isNewest = begin()
  const leaving = [...stopping]
  const reply = await wishesApi.mine().catch(() => null) // the old list is better than none
  if (reply && isNewest())
    wishes.set(reply.wishes.filter(({ activity_type }) => !leaving.includes(activity_type)))
}

/** It takes the place of an earlier one for the same activity. */
export async function addWish(body: WishBody): Promise<Wish> {
  const isMine = sessionGuard()
  const created = await wishesApi.create(body)
  if (isMine()) {
    begin() // a list that is on its way may lack it
    stopping.delete(created.activity_type) // that was the wish before
    wishes.set([...without(created.activity_type), created])
  }
  return created
}

export function stopWish(activityType: ActivityType): void {
  const stopped = wishes.get().filter(({ activity_type }) => activity_type === activityType)
  const isMine = sessionGuard()
  begin() // a list that is on its way still holds this wish
  stopping.add(activityType)
  wishes.set(without(activityType))
  wishesApi
    .remove(activityType)
    .catch(error => {
      if (!isMine() || !stopping.has(activityType)) return
      begin()
      wishes.set([...without(activityType), ...stopped]) // others still see it
      showError(errorMessage(t, error))
    })
    .finally(() => stopping.delete(activityType))
}

export function resetMyWishes(): void {
  begin() // a list that is on its way belongs to the account that has just left
  stopping.clear()
  wishes.reset()
}
onSignOut(resetMyWishes, 'myWishes')

/** Those that still hold, the one that ends first leading. */
export function useMyWishes(): Wish[] {
  const list = wishes.use()
  const [now, look] = useNow(CLOCK_MS)
  useFresh(
    useCallback(() => {
      look()
      void reloadMyWishes()
    }, [look]),
  )
  return liveWishes(list, now)
}
