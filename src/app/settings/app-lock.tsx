export { AppLockSettings as default } from '../../settings/AppLockSettings'
