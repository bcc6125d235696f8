import { TitleOnly } from '../ui/TitleOnly'

export function ChatScreen() {
  return <TitleOnly title="chat.title" />
}
