import { StyleSheet } from 'react-native'
import { useTranslation } from '../../i18n/i18n'
import { Button } from '../../ui/Button'
import { Text } from '../../ui/Text'
import { type Palette, useThemedStyles } from '../../ui/theme'
import { SafetyDialog } from './SafetyDialog'
import { SafetyTipsList } from './SafetyTipsList'

export interface SafetyTipsModalProps {
  visible: boolean
  /** However the tips are left, they count as seen. */
  onDone(): void
}

export function SafetyTipsModal({ visible, onDone }: SafetyTipsModalProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  if (!visible) return null
  return (
    <SafetyDialog
      title={t('safetyTips.title')}
      onBack={onDone}
      footer={<Button label={t('safetyTips.gotIt')} onPress={onDone} />}
    >
      <Text style={styles.intro}>{t('safetyTips.intro')}</Text>
      <SafetyTipsList />
    </SafetyDialog>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({ intro: { color: palette.muted, fontSize: 15, textAlign: 'center' } })
