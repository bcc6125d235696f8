import { SafetyTipsList } from '../account/safety/SafetyTipsList'
import { useTranslation } from '../i18n/i18n'
import { Screen } from '../ui/Screen'

export function SafetyTipsScreen() {
  const { t } = useTranslation()
  return (
    <Screen scroll subtitle={t('safetyTips.intro')}>
      <SafetyTipsList />
    </Screen>
  )
}
