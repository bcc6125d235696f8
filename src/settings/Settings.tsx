import { TitleOnly } from '../ui/TitleOnly'

export function Settings() {
  return <TitleOnly title="settings.title" />
}
