export { AccessibilitySettings as default } from '../../settings/AccessibilitySettings'
