export { Welcome as default } from '../../profile/onboarding/Welcome'
