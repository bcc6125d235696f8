export { PrivacySettings as default } from '../../settings/PrivacySettings'
