export { ProfileSetup as default } from '../../profile/onboarding/ProfileSetup'
