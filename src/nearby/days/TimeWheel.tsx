import { StyleSheet } from 'react-native'
import { useTranslation } from '../../i18n/i18n'
import { usePalette } from '../../ui/theme'
import { Wheel } from '../../ui/Wheel'
import { slotLabel } from './startTimes'

export interface TimeWheelProps {
  /** Minutes of the day. */
  slots: readonly number[]
  /** Null: none is chosen. */
  value: number | null
  onChange(minutes: number): void
}

export function TimeWheel({ slots, value, onChange }: TimeWheelProps) {
  const { t } = useTranslation()
  const palette = usePalette()
  return (
    <Wheel
      label={t('create.timing.wheel')}
      values={slots}
      selected={value}
      format={slotLabel}
      onPick={minutes => {
        if (minutes !== value) onChange(minutes)
      }}
      glides
      color={palette.primary}
      style={styles.wheel}
    />
  )
}

const styles = StyleSheet.create({ wheel: { alignSelf: 'center', width: 120 } })
