export { OnboardingTopicsStep as default } from '../../profile/onboarding/OnboardingTopicsStep'
