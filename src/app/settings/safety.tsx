export { SafetyTipsScreen as default } from '../../settings/SafetyTipsScreen'
