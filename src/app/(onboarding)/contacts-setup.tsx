export { OnboardingContactsStep as default } from '../../profile/OnboardingContactsStep'
