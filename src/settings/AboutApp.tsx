import { TitleOnly } from '../ui/TitleOnly'

export function AboutApp() {
  return <TitleOnly title="appInfo.title" />
}
