import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { useSession } from '../../account/session'
import { useTranslation } from '../../i18n/i18n'
import { errorMessage } from '../../services/errorMessage'
import { Button } from '../../ui/Button'
import { Card } from '../../ui/Card'
import { showError } from '../../ui/popups'
import { Text } from '../../ui/Text'
import { TextField } from '../../ui/TextField'
import { type Palette, useThemedStyles } from '../../ui/theme'
import { useGuarded } from '../../ui/useGuarded'
import { type Exchange, exchangeTestSession } from './labCalls'

/** For tests of a server: signs in with a session that the test has made. */
export function TestSession() {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const { completeSignIn } = useSession()
  const [token, setToken] = useState('')
  const [failure, setFailure] = useState<Extract<Exchange, { ok: false }>['reason'] | null>(null)
  const signIn = useGuarded(async () => {
    setFailure(null)
    const result = await exchangeTestSession(token)
    if (!result.ok) {
      setFailure(result.reason)
      return
    }
    setToken('')
    await completeSignIn(result.session).catch(error => showError(errorMessage(t, error)))
  })
  return (
    <Card>
      <Text role="heading" style={styles.title}>
        {t('lab.testTitle')}
      </Text>
      <Text style={styles.hint}>{t('lab.testHint')}</Text>
      <TextField
        ltr
        label={t('lab.testLabel')}
        value={token}
        onChangeText={setToken}
        error={failure && t(`lab.test_${failure}`)}
        autoCapitalize="none"
        autoCorrect={false}
      />
      <Button
        label={t('lab.testButton')}
        busy={signIn.busy}
        disabled={!token.trim()}
        onPress={() => void signIn.run()}
      />
    </Card>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    hint: { color: palette.muted, fontSize: 14 },
    title: { color: palette.text, fontSize: 16, fontWeight: '600' },
  })
