export { NotificationSettings as default } from '../../settings/NotificationSettings'
