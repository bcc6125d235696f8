import { useRouter } from 'expo-router'
import { useTranslation } from '../i18n/i18n'
import { Button } from '../ui/Button'
import { Screen } from '../ui/Screen'

export function NotFound() {
  const { t } = useTranslation()
  const router = useRouter()
  return (
    <Screen title={t('notFound.title')}>
      <Button label={t('notFound.home')} onPress={() => router.replace('/')} />
    </Screen>
  )
}
