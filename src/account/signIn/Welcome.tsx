import { router } from 'expo-router'
import { useEffect, useState } from 'react'
import { Image, StyleSheet, View } from 'react-native'
import { useTranslation } from '../../i18n/i18n'
import { Button } from '../../ui/Button'
import { Screen } from '../../ui/Screen'
import { secondFactorCode, signInCode } from '../awaitedCode'
import { setMfaChallenge } from '../mfaChallenge'
import { agreeFor } from './agreement'
import { InviteTeaser } from './InviteTeaser'

const ICON = { most: 160, least: 64 }

export function Welcome() {
  const { t } = useTranslation()
  const [room, setRoom] = useState(0)
  const size = Math.min(room, ICON.most)
  useEffect(() => {
    let here = true
    void Promise.all([secondFactorCode.get(), signInCode.get()]).then(([challenge, email]) => {
      if (!here) return
      if (challenge) {
        setMfaChallenge(challenge)
        router.navigate('/mfa')
      } else if (email) {
        agreeFor(email) // as they had before the app ended
        router.navigate({ pathname: '/verify', params: { email } })
      }
    })
    return () => {
      here = false
    }
  }, [])
  return (
    <Screen scroll title={t('onboarding.welcome.title')} subtitle={t('onboarding.welcome.subtitle')}>
      <InviteTeaser />
      <View style={styles.space} onLayout={event => setRoom(event.nativeEvent.layout.height)}>
        {size < ICON.least ? null : (
          <Image
            aria-hidden
            source={require('../../../assets/icon.png')}
            style={[
              styles.icon,
              { borderRadius: size / 4.5, height: size, top: (room - size) / 2, width: size },
            ]}
          />
        )}
      </View>
      <Button label={t('onboarding.welcome.start')} onPress={() => router.navigate('/sign-in')} />
    </Screen>
  )
}

const styles = StyleSheet.create({
  icon: { position: 'absolute' }, // takes what is free, and never pushes the button off the screen
  space: { alignItems: 'center', flexGrow: 1 },
})
