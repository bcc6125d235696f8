export { OnboardingTopicsStep as default } from '../../profile/OnboardingTopicsStep'
