import { Redirect, router } from 'expo-router'
import { useEffect, useState } from 'react'
import { ActivityIndicator, StyleSheet } from 'react-native'
import { useTranslation } from '../../i18n/i18n'
import { friendsApi } from '../../services/api'
import { log } from '../../services/log'
import { sessionGuard } from '../../services/sessionGuard'
import { Button } from '../../ui/Button'
import { Screen } from '../../ui/Screen'
import { Text } from '../../ui/Text'
import { TextButton } from '../../ui/TextButton'
import { type Palette, textStart, usePalette, useThemedStyles } from '../../ui/theme'
import { useGuarded } from '../../ui/useGuarded'
import { useRuns } from '../../ui/useRuns'
import { findFriendsInContacts } from '../contactScan'
import { setCachedSuggestions } from '../contactSuggestions'
import { useOnboardingNav } from './onboardingSteps'

/** Only for a verified phone; everybody else gets to the next step without seeing it. */
export function OnboardingContactsStep() {
  const { t } = useTranslation()
  const palette = usePalette()
  const { pending, subtitle, goOn } = useOnboardingNav('contacts')
  const begin = useRuns()
  const [isVerified, setIsVerified] = useState(false)
  const isPending = pending !== null

  useEffect(() => {
    if (!isPending) return
    const isHere = begin()
    friendsApi
      .phone()
      .then(
        phone => phone.is_phone_verified,
        () => false,
      )
      .then(verified => {
        if (!isHere()) return
        if (verified) setIsVerified(true)
        else router.replace('/activities-setup') // so that Back leads to profile setup
      })
  }, [begin, isPending])
  if (!pending) return <Redirect href="/sign-in" />

  return (
    <Screen scroll title={t('contactsMatch.title')} subtitle={subtitle}>
      {isVerified ? (
        <FindFriends goOn={goOn} />
      ) : (
        <ActivityIndicator color={palette.primary} aria-label={t('common.loading')} />
      )}
    </Screen>
  )
}

function FindFriends({ goOn }: { goOn(): Promise<void> }) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const approve = useGuarded(async () => {
    const isMine = sessionGuard()
    try {
      const result = await findFriendsInContacts(true)
      log('onboarding').info('onboarding contacts', { status: result.status })
      if (result.status === 'ok' && isMine()) setCachedSuggestions(result.matches)
    } catch (error) {
      log('onboarding').warn('onboarding contacts sync failed', { message: (error as Error).message })
    }
    await goOn() // friends can be found later as well
  })
  return (
    <>
      <Text style={styles.body}>{t('contactsMatch.description')}</Text>
      <Text style={styles.note}>{t('contactsMatch.privacy')}</Text>
      <Text style={styles.note}>{t('contactsMatch.privacyKept')}</Text>
      <Button
        label={t(approve.busy ? 'contactsMatch.scanning' : 'contactsMatch.approve')}
        disabled={approve.busy}
        onPress={approve.run}
      />
      <TextButton label={t('contactsMatch.notNow')} disabled={approve.busy} onPress={() => void goOn()} />
    </>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    body: { color: palette.text, fontSize: 16, textAlign: textStart },
    note: { color: palette.muted, fontSize: 14, textAlign: textStart },
  })
