import { TitleOnly } from '../ui/TitleOnly'

export function NotificationSettings() {
  return <TitleOnly title="notificationSettings.title" />
}
