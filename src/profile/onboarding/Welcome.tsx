import { router } from 'expo-router'
import { StyleSheet, View } from 'react-native'
import { useTranslation } from '../../i18n/i18n'
import { Button } from '../../ui/Button'
import { Screen } from '../../ui/Screen'
import { InviteTeaser } from './InviteTeaser'

export function Welcome() {
  const { t } = useTranslation()
  return (
    <Screen scroll title={t('onboarding.welcome.title')} subtitle={t('onboarding.welcome.subtitle')}>
      <InviteTeaser />
      <View style={styles.space} />
      <Button label={t('onboarding.welcome.start')} onPress={() => router.navigate('/sign-in')} />
    </Screen>
  )
}

const styles = StyleSheet.create({ space: { flexGrow: 1 } })
