import { UnfinishedTab } from '../shell/UnfinishedTab'
import { useUnreadChats } from './unreadChats'

export function Friends() {
  return <UnfinishedTab title="tabs.friends" holds={{ unreadChats: useUnreadChats() }} />
}
