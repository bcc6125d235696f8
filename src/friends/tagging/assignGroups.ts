import { friendsApi } from '../../services/api'
import { codeOf, sessionEnded } from '../../services/client'
import type { Id } from '../../services/records/common'
import { sessionGuard } from '../../services/sessionGuard'
import type { TaggingPlan } from './tagOptions'

async function add(groupId: Id, friendId: Id): Promise<void> {
  await friendsApi.addGroupMember(groupId, friendId).catch(error => {
    if (codeOf(error) !== 'already_member') throw error
  })
}

/** One member at a time: a whole list would undo what another phone has changed meanwhile. */
export async function carryOut(plan: TaggingPlan, friendId: Id): Promise<void> {
  const isMine = sessionGuard()
  const steps = [
    ...plan.create.map(name => () => friendsApi.createGroup(name, [friendId])),
    ...plan.add.map(id => () => add(id, friendId)),
    ...plan.remove.map(id => () => friendsApi.removeGroupMember(id, friendId)),
  ]
  for (const step of steps) {
    if (!isMine()) throw sessionEnded()
    await step()
  }
}

export function assignGroups(friendId: Id, groupIds: readonly Id[]): Promise<void> {
  return carryOut({ create: [], add: [...groupIds], remove: [] }, friendId)
}
