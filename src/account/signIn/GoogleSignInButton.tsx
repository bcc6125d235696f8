import { Pressable, StyleSheet } from 'react-native'
import { useTranslation } from '../../i18n/i18n'
import { loadGoogleSignIn } from '../../platform/googleSignIn'
import { api } from '../../services/api'
import { buildSettings } from '../../services/buildSettings'
import { log } from '../../services/log'
import { pressFeedback } from '../../ui/feedback'
import { Text } from '../../ui/Text'
import { spacing, useThemedStyles } from '../../ui/theme'
import { useGuarded } from '../../ui/useGuarded'

const clientId = buildSettings.googleWebClientId.trim()
const google = loadGoogleSignIn(clientId)
if (clientId && !google) log('auth').info('Google sign-in hidden, e-mail shown: not in this build')

export const googleSignInAvailable = google !== null

export interface GoogleSignInButtonProps {
  onIdToken(idToken: string): void
  /** With a code that `errorMessage` knows. */
  onError(code: 'google_unavailable' | 'google_token_invalid'): void
  disabled: boolean
  /** The terms are still to be accepted. */
  blocked: boolean
  onBlocked(): void
}

export function GoogleSignInButton({
  onIdToken,
  onError,
  disabled,
  blocked,
  onBlocked,
}: GoogleSignInButtonProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)

  const press = useGuarded(async () => {
    if (!google) return
    if (blocked) {
      onBlocked()
      return
    }
    let nonce: string | null = null
    if (google.needsNonce) {
      try {
        nonce = (await api.googleNonce()).nonce
      } catch {
        onError('google_unavailable')
        return
      }
    }
    const result = await google.signIn(nonce)
    if (result.type === 'cancelled') return
    if (result.type === 'success') {
      if (result.idToken) onIdToken(result.idToken)
      else onError('google_token_invalid')
      return
    }
    if (result.type === 'failed') log('auth').warn(`google sign-in failed: ${result.message}`)
    onError('google_unavailable')
  })

  if (!google) return null
  const isOff = disabled || press.busy
  const label = t('onboarding.signIn.google')
  return (
    <Pressable
      role="button"
      aria-label={label}
      aria-disabled={isOff}
      aria-busy={press.busy}
      disabled={isOff}
      onPress={() => {
        pressFeedback()
        void press.run()
      }}
      style={({ pressed }) => [styles.button, (pressed || isOff) && styles.dimmed]}
    >
      <Text style={styles.mark}>G</Text>
      <Text style={styles.label}>{label}</Text>
    </Pressable>
  )
}

/** The same in every theme, since it shows somebody else's colours. */
const makeStyles = () =>
  StyleSheet.create({
    button: {
      alignItems: 'center',
      backgroundColor: '#FFFFFF',
      borderColor: '#DADCE0',
      borderRadius: 12,
      borderWidth: 1,
      flexDirection: 'row',
      gap: spacing.sm,
      justifyContent: 'center',
      minHeight: 52,
      paddingHorizontal: spacing.md,
      paddingVertical: spacing.sm,
    },
    dimmed: { opacity: 0.6 },
    label: { color: '#1F1F1F', flexShrink: 1, fontSize: 16, fontWeight: '600' },
    mark: { color: '#4285F4', fontSize: 20, fontWeight: '700' },
  })
