import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { useTranslation } from '../../i18n/i18n'
import { TravelModePicker } from '../../location/travel/TravelModePicker'
import type { TravelMode } from '../../services/records/common'
import { Button } from '../../ui/Button'
import { Dialog } from '../../ui/Sheet'
import { Text } from '../../ui/Text'
import { type Palette, useThemedStyles } from '../../ui/theme'

export interface TravelModeModalProps {
  /** Null: nothing to ask. */
  initial: TravelMode | null
  onConfirm(mode: TravelMode): void
  onCancel(): void
}

export function TravelModeModal({ initial, ...answers }: TravelModeModalProps) {
  return initial ? <TravelModeQuestion initial={initial} {...answers} /> : null
}

function TravelModeQuestion({
  initial,
  onConfirm,
  onCancel,
}: TravelModeModalProps & { initial: TravelMode }) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const [mode, setMode] = useState(initial)
  return (
    <Dialog visible title={t('travel.joinTitle')} onBack={onCancel}>
      <Text style={styles.hint}>{t('travel.joinHint')}</Text>
      <TravelModePicker value={mode} onChange={setMode} />
      <Button label={t('travel.joinSend')} onPress={() => onConfirm(mode)} />
      <Button variant="secondary" label={t('travel.cancel')} onPress={onCancel} />
    </Dialog>
  )
}

const makeStyles = (palette: Palette) => StyleSheet.create({ hint: { color: palette.muted, fontSize: 15 } })
