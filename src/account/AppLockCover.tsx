import { ScrollView, StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { useTranslation } from '../i18n/i18n'
import { errorMessage } from '../services/errorMessage'
import { Button } from '../ui/Button'
import { GlowIcon } from '../ui/GlowIcon'
import { showError } from '../ui/popups'
import { Text } from '../ui/Text'
import { type Palette, spacing, useThemedStyles } from '../ui/theme'
import { useGuarded } from '../ui/useGuarded'
import { offersSignOut, tryUnlock, useAppLock } from './appLock'
import { useSession } from './session'

/** What is seen instead of the app. Every open window draws one too, since a window lies above the rest. */
export function AppLockCover() {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const insets = useSafeAreaInsets()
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
      style={styles.cover}
    >
      <ScrollView
        contentContainerStyle={[
          styles.content,
          { paddingBottom: insets.bottom + spacing.xl, paddingTop: insets.top + spacing.xl },
        ]}
      >
        <GlowIcon name="lock-closed" size="lg" />
        {locked ? (
          <>
            <Text role="heading" style={styles.title}>
              {t('appLock.lockedTitle')}
            </Text>
            <Text style={styles.body}>{t('appLock.lockedBody')}</Text>
            <Button
              icon="finger-print-outline"
              label={t('appLock.unlock')}
              disabled={prompting || leave.busy}
              onPress={unlock.run}
            />
          </>
        ) : null}
        {locked && offersSignOut(failures) ? (
          <>
            <Text style={styles.hint}>{t('appLock.stuckHint')}</Text>
            <Button
              variant="secondary"
              icon="log-out-outline"
              label={t('profile.signOut')}
              disabled={leave.busy}
              onPress={leave.run}
            />
          </>
        ) : null}
      </ScrollView>
    </View>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    body: { color: palette.text, fontSize: 16, lineHeight: 23, textAlign: 'center' },
    content: {
      alignItems: 'center',
      flexGrow: 1,
      gap: spacing.md,
      justifyContent: 'center',
      paddingHorizontal: spacing.xl,
    },
    cover: { ...StyleSheet.absoluteFill, backgroundColor: palette.background, zIndex: 2000 }, // above messages too
    hint: { color: palette.muted, fontSize: 14, lineHeight: 20, textAlign: 'center' },
    title: { color: palette.text, fontSize: 24, fontWeight: '700', textAlign: 'center' },
  })
