export { OnboardingContactsStep as default } from '../../profile/onboarding/OnboardingContactsStep'
