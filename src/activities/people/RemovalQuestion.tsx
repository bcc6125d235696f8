import { useState } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { useTranslation } from '../../i18n/i18n'
import { errorMessage } from '../../services/errorMessage'
import { Button } from '../../ui/Button'
import { showError } from '../../ui/popups'
import { Text } from '../../ui/Text'
import { type Palette, spacing, usePalette, useThemedStyles } from '../../ui/theme'
import { useGuarded } from '../../ui/useGuarded'

export interface RemovalQuestionProps {
  name: string
  /** The question goes with the member. */
  remove(): Promise<void>
  /** Also after a failure, which has been told. */
  onCancel(): void
}

/** Asks a host who takes somebody out of an activity: they can't join it again. */
export function RemovalQuestion({ name, remove, onCancel }: RemovalQuestionProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const palette = usePalette()
  const [isSure, setSure] = useState(false)
  const removal = useGuarded(async () => {
    setSure(true)
    try {
      await remove()
    } catch (error) {
      showError(errorMessage(t, error))
      onCancel()
    }
  })
  return (
    <View style={styles.question}>
      <Text aria-live="polite" style={styles.text}>
        {t('group.removeConfirm', { name })}
      </Text>
      {isSure ? (
        <ActivityIndicator color={palette.primary} aria-label={t('common.loading')} />
      ) : (
        <View style={styles.answers}>
          <Button variant="danger" label={t('group.removeYes')} onPress={() => void removal.run()} />
          <Button variant="secondary" label={t('group.cancel')} onPress={onCancel} />
        </View>
      )}
    </View>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    answers: { alignItems: 'center', flexDirection: 'row', flexWrap: 'wrap', gap: spacing.sm },
    question: { gap: spacing.sm },
    text: { color: palette.text, fontSize: 16 },
  })
