export { OnboardingTagsStep as default } from '../../profile/onboarding/OnboardingTagsStep'
