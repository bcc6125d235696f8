import { TitleOnly } from '../ui/TitleOnly'

export function SessionsSettings() {
  return <TitleOnly title="sessions.title" />
}
