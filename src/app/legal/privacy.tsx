export { PrivacyPage as default } from '../../settings/PrivacyPage'
