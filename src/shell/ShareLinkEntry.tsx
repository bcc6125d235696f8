import { TitleOnly } from '../ui/TitleOnly'

export function ShareLinkEntry() {
  return <TitleOnly title="invite.title" />
}
