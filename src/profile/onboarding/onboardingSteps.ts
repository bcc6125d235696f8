import { router, useNavigation } from 'expo-router'
import { useSession } from '../../account/session'
import { useTranslation } from '../../i18n/i18n'
import { track } from '../../services/api'

/** What follows profile setup, unless an invite waits. */
export const ONBOARDING_TAG_STEPS = [
  { id: 'contacts', path: '/contacts-setup', event: 'onboarding.contacts_done' },
  { id: 'activity', path: '/activities-setup', event: 'onboarding.activities_done' },
  { id: 'topics', path: '/topics-setup', event: 'onboarding.topics_done' },
] as const

type OnboardingStep = (typeof ONBOARDING_TAG_STEPS)[number]['id']

export function useOnboardingNav(id: OnboardingStep) {
  const { t } = useTranslation()
  const { pending, activatePending } = useSession()
  const navigation = useNavigation()
  const position = ONBOARDING_TAG_STEPS.findIndex(step => step.id === id)
  const next = ONBOARDING_TAG_STEPS[position + 1]
  return {
    pending,
    /** Profile setup was the first step, whether or not this user sees all the others. */
    subtitle: t('onboarding.tagSteps.step', { n: position + 2, total: ONBOARDING_TAG_STEPS.length + 1 }),
    async goOn() {
      if (!navigation.isFocused()) return // the user went back while something was on its way
      track(ONBOARDING_TAG_STEPS[position].event)
      if (next) router.navigate(next.path)
      else await activatePending() // whereupon the tabs take the place of the whole onboarding
    },
  }
}
