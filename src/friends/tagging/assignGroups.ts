import { friendsApi } from '../../services/api'
import { codeOf, sessionEnded, tellChange } from '../../services/client'
import type { Id } from '../../services/records/common'
import { sessionGuard } from '../../services/sessionGuard'
import type { TaggingPlan } from './tagOptions'

/** Whoever shows friends or groups reads them again once all steps are done. */
const UNTOLD = {}

async function add(groupId: Id, friendId: Id): Promise<void> {
  await friendsApi.addGroupMember(groupId, friendId, UNTOLD).catch(error => {
    if (codeOf(error) !== 'already_member') throw error
  })
}

/** One member at a time: a whole list would undo what another phone has changed meanwhile. */
export async function carryOut(plan: TaggingPlan, friendId: Id): Promise<void> {
  const isMine = sessionGuard()
  const steps = [
    ...plan.create.map(name => () => friendsApi.createGroup(name, [friendId], UNTOLD)),
    ...plan.add.map(id => () => add(id, friendId)),
    ...plan.remove.map(id => () => friendsApi.removeGroupMember(id, friendId, UNTOLD)),
  ]
  try {
    for (const step of steps) {
      if (!isMine()) throw sessionEnded()
      await step()
    }
  } finally {
    tellChange('friends') // also when only a part is done
  }
}

/** Into groups that were chosen earlier: those deleted since are left out. */
export async function assignGroups(friendId: Id, groupIds: readonly Id[]): Promise<void> {
  const isMine = sessionGuard()
  const { groups } = await friendsApi.groups()
  if (!isMine()) throw sessionEnded()
  const add = groups.map(({ id }) => id).filter(id => groupIds.includes(id))
  await carryOut({ create: [], add, remove: [] }, friendId)
}
