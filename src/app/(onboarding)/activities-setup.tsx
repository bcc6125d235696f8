export { OnboardingTagsStep as default } from '../../profile/OnboardingTagsStep'
