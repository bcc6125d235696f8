export { BlockedSettings as default } from '../../settings/BlockedSettings'
