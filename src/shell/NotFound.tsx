import { useRouter } from 'expo-router'
import { useSession } from '../account/session'
import { useTranslation } from '../i18n/i18n'
import { Button } from '../ui/Button'
import { HOME } from '../ui/openRoute'
import { Screen } from '../ui/Screen'

export function NotFound() {
  const { t } = useTranslation()
  const { session } = useSession()
  const router = useRouter()
  return (
    <Screen title={t('notFound.title')}>
      <Button label={t('notFound.home')} onPress={() => router.dismissTo(session ? HOME : '/')} />
    </Screen>
  )
}
