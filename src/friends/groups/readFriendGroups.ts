import { currentLanguage } from '../../i18n/i18n'
import { friendsApi } from '../../services/api'
import { groupsByName } from '../friendOrder'

/** The server gives them in an order of its own; here they stand in the same one wherever they are listed. */
export async function readFriendGroups() {
  const reply = await friendsApi.groups()
  return { ...reply, groups: groupsByName(reply.groups, currentLanguage()) }
}
