import { StyleSheet, View } from 'react-native'
import { useTranslation } from '../i18n/i18n'
import { Glyph } from './Glyph'
import { Text } from './Text'
import { spacing, useThemedStyles } from './theme'

/** The text above holds a password or a key. In the same colours in every theme. */
export function DlpWarning({ visible }: { visible: boolean }) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  if (!visible) return null
  return (
    <View role="alert" aria-live="assertive" style={styles.row}>
      <Glyph name="lock-closed" size={16} color={INK} />
      <Text style={styles.text}>{t('dlp.warning')}</Text>
    </View>
  )
}

const INK = '#7f1d1d'

const makeStyles = () =>
  StyleSheet.create({
    row: {
      alignItems: 'center',
      backgroundColor: '#fee2e2',
      borderRadius: 10,
      flexDirection: 'row',
      gap: spacing.sm,
      padding: spacing.sm + 4,
    },
    text: { color: INK, flexShrink: 1, fontSize: 14, fontWeight: '600' },
  })
