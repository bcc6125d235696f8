import { StyleSheet, View } from 'react-native'
import { useTranslation } from '../i18n/i18n'
import { errorMessage } from '../services/errorMessage'
import { Button } from '../ui/Button'
import { FullNotice, NoticeHint } from '../ui/FullNotice'
import { GlowIcon } from '../ui/GlowIcon'
import { showError } from '../ui/popups'
import { useGuarded } from '../ui/useGuarded'
import { offersSignOut, tryUnlock, useAppLock } from './appLock'
import { useSession } from './session'

/** What is seen instead of the app. Every open window draws one too, since a window lies above the rest. */
export function AppLockCover() {
  const { t } = useTranslation()
  const { signOut } = useSession()
  const { locked, prompting, failures } = useAppLock()
  const unlock = useGuarded(tryUnlock)
  const leave = useGuarded(async () => {
    try {
      await signOut()
    } catch (error) {
      showError(errorMessage(t, error))
    }
  })

  return (
    <View
      aria-modal
      role="dialog"
      aria-label={locked ? t('appLock.lockedTitle') : undefined}
      importantForAccessibility="no" // a phone knows no dialogs: it would read the title twice
      style={styles.cover}
    >
      <FullNotice
        picture={<GlowIcon name="lock-closed" size="lg" />}
        title={locked ? t('appLock.lockedTitle') : undefined}
        body={locked ? t('appLock.lockedBody') : undefined}
      >
        {locked ? (
          <Button
            icon="finger-print-outline"
            label={t('appLock.unlock')}
            disabled={prompting || leave.busy}
            onPress={unlock.run}
          />
        ) : null}
        {locked && offersSignOut(failures) ? (
          <>
            <NoticeHint>{t('appLock.stuckHint')}</NoticeHint>
            <Button
              variant="secondary"
              icon="log-out-outline"
              label={t('profile.signOut')}
              disabled={leave.busy}
              onPress={leave.run}
            />
          </>
        ) : null}
      </FullNotice>
    </View>
  )
}

const styles = StyleSheet.create({
  cover: { ...StyleSheet.absoluteFill, zIndex: 2000 }, // above messages too
})
