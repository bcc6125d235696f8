import { StyleSheet } from 'react-native'
import { useTranslation } from '../../i18n/i18n'
import type { Retention } from '../../services/records/chat'
import { Button } from '../../ui/Button'
import { RadioGroup } from '../../ui/RadioGroup'
import { Dialog } from '../../ui/Sheet'
import { Text } from '../../ui/Text'
import { type Palette, useThemedStyles } from '../../ui/theme'
import { WindowTitle } from '../../ui/WindowTitle'

const RETENTIONS: readonly Retention[] = [
  '1_min',
  '5_min',
  '1_hour',
  '12_hours',
  '24_hours',
  '1_week',
  'unlimited',
]

export interface RetentionSheetProps {
  visible: boolean
  value: Retention
  canChange: boolean
  busy: boolean
  onPick(value: Retention): void
  onClose(): void
}

/** A press beside it does nothing: it might be a slip. */
export function RetentionSheet({ visible, value, canChange, busy, onPick, onClose }: RetentionSheetProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const title = t('retention.title')
  return (
    <Dialog
      visible={visible}
      label={title}
      onBack={onClose}
      footer={<Button variant="secondary" label={t('retention.close')} onPress={onClose} />}
    >
      <WindowTitle icon="timer-outline">{title}</WindowTitle>
      <Text style={styles.hint}>{t(canChange ? 'retention.hint' : 'retention.ownerOnly')}</Text>
      <RadioGroup
        label={title}
        options={RETENTIONS.map(retention => ({
          value: retention,
          label: t(`retention.options.${retention}`),
        }))}
        value={value}
        onChange={onPick}
        disabled={!canChange || busy}
      />
    </Dialog>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    hint: { color: palette.muted, fontSize: 14 },
  })
