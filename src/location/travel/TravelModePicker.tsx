import { StyleSheet, View } from 'react-native'
import { useTranslation } from '../../i18n/i18n'
import type { TravelMode } from '../../services/records/common'
import { Chip } from '../../ui/Chip'
import { FieldLabel } from '../../ui/FieldLabel'
import { spacing } from '../../ui/theme'
import { TRAVEL_MODE_ICON, TRAVEL_MODES } from './travelModes'

export interface TravelModePickerProps {
  label?: string
  value: TravelMode
  onChange(mode: TravelMode): void
  disabled?: boolean
}

export function TravelModePicker({ label, value, onChange, disabled }: TravelModePickerProps) {
  const { t } = useTranslation()
  return (
    <View role="radiogroup" aria-label={label} style={styles.picker}>
      {label ? <FieldLabel role="heading">{label}</FieldLabel> : null}
      <View style={styles.modes}>
        {TRAVEL_MODES.map(mode => (
          <Chip
            key={mode}
            icon={TRAVEL_MODE_ICON[mode]}
            label={t(`travel.${mode}`)}
            selected={mode === value}
            disabled={disabled}
            onPress={() => onChange(mode)}
          />
        ))}
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  modes: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.sm },
  picker: { gap: spacing.sm },
})
