import { useState } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { useSession } from '../account/session'
import { isStepUpCancelled } from '../account/stepUp'
import { useTranslation } from '../i18n/i18n'
import { errorMessage } from '../services/errorMessage'
import { Button } from '../ui/Button'
import { Card } from '../ui/Card'
import { showError } from '../ui/popups'
import { RowButton } from '../ui/RowButton'
import { Text } from '../ui/Text'
import { type Palette, spacing, usePalette, useThemedStyles } from '../ui/theme'
import { useGuarded } from '../ui/useGuarded'

/** The way out: asked once more, and by the server for a code. */
export function DeleteAccount() {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const palette = usePalette()
  const { deleteAccount } = useSession()
  const [asked, setAsked] = useState(false)
  const deletion = useGuarded(async () => {
    try {
      await deleteAccount()
    } catch (error) {
      if (!isStepUpCancelled(error)) showError(errorMessage(t, error))
    }
  })

  if (!asked) {
    return (
      <View style={styles.section}>
        <Text role="heading" style={styles.heading}>
          {t('account.delete.section')}
        </Text>
        <Card rows>
          <RowButton
            icon="trash-outline"
            tone="danger"
            label={t('account.delete.start')}
            onPress={() => setAsked(true)}
          />
        </Card>
      </View>
    )
  }
  return (
    <View aria-live="polite" style={styles.warning}>
      <Text role="heading" style={styles.title}>
        {t('account.delete.title')}
      </Text>
      <Text style={styles.text}>{t('account.delete.body')}</Text>
      <Text style={styles.text}>{t('account.delete.irreversible')}</Text>
      {deletion.busy ? (
        <View style={styles.running}>
          <ActivityIndicator color={palette.danger} />
          <Text style={styles.text}>{t('account.delete.deleting')}</Text>
        </View>
      ) : (
        <>
          <Button variant="danger" label={t('account.delete.confirm')} onPress={() => void deletion.run()} />
          <Button variant="secondary" label={t('account.delete.cancel')} onPress={() => setAsked(false)} />
        </>
      )}
    </View>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    heading: { color: palette.text, fontSize: 18, fontWeight: '700' },
    running: { alignItems: 'center', flexDirection: 'row', gap: spacing.sm, minHeight: 44 },
    section: { gap: spacing.sm, marginTop: spacing.md },
    text: { color: palette.text, flexShrink: 1, fontSize: 15 },
    title: { color: palette.danger, fontSize: 17, fontWeight: '700' },
    warning: {
      borderColor: palette.danger,
      borderRadius: 16,
      borderWidth: 1,
      gap: spacing.md,
      marginTop: spacing.md,
      padding: spacing.md,
    },
  })
