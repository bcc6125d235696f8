import { friendsApi } from '../../services/api'
import { ApiError } from '../../services/client'
import type { Id } from '../../services/records/common'
import type { ServerNews } from '../../services/records/socket'
import { onSignOut } from '../../services/resets'
import { sessionGuard } from '../../services/sessionGuard'
import { assignGroups } from './assignGroups'
import { openFriendTagging } from './friendTagging'
import { forgetOldPicks, peoplePicked, picksFor, rememberPicks } from './pendingPicks'

/** An acceptance may be told twice: by its event, and when the server is asked for what was missed. */
const TWICE_WITHIN_MS = 60_000
const lately = new Set<Id>()
const underWay = new Set<Id>()
onSignOut(() => {
  lately.clear()
  underWay.clear()
})

/** Puts a new friend into the groups that were chosen for them; without any the user is asked. */
export async function welcome({ friend }: ServerNews['friend:accepted']): Promise<void> {
  const { id } = friend
  const isMine = sessionGuard()
  const groupIds = await picksFor(id)
  if (!isMine() || underWay.has(id)) return
  // with groups it is news all the same: they were removed, asked again, and have accepted again
  if (groupIds.length === 0 && lately.has(id)) return
  lately.add(id)
  setTimeout(() => lately.delete(id), TWICE_WITHIN_MS)
  underWay.add(id)
  await settle(friend, groupIds, isMine)
  if (isMine()) underWay.delete(id)
}

async function settle(
  friend: ServerNews['friend:accepted']['friend'],
  groupIds: readonly Id[],
  isMine: () => boolean,
): Promise<void> {
  const { id } = friend
  if (groupIds.length > 0) {
    try {
      await assignGroups(id, groupIds)
      if (isMine()) rememberPicks(id, []) // not before: the app may end at any moment
      return
    } catch (error) {
      if (!isMine() || (error instanceof ApiError && error.isNetworkError)) return // the next comeback does it
    }
  }
  const card = await friendsApi.card(id).catch(() => ({ ...friend, avatar_url: null }))
  if (isMine()) openFriendTagging({ id, display_name: card.display_name, avatar_url: card.avatar_url })
}

/** Whoever has accepted while the phone didn't hear it. */
export async function welcomeMissed(): Promise<void> {
  const isMine = sessionGuard()
  const ids = await peoplePicked()
  if (ids.length === 0 || !isMine()) return
  const reply = await friendsApi.status(ids).catch(() => null) // the next comeback asks again
  if (!reply || !isMine()) return
  for (const id of ids) {
    if (reply.statuses[id] === 'friends') await welcome({ friend: { id, display_name: null } })
  }
  void forgetOldPicks()
}
