import { StyleSheet, View } from 'react-native'
import { useTranslation } from '../../i18n/i18n'
import type { TravelMode } from '../../services/records/common'
import { Chip } from '../../ui/Chip'
import { Text } from '../../ui/Text'
import { type Palette, spacing, useThemedStyles } from '../../ui/theme'
import { TRAVEL_MODE_ICON, TRAVEL_MODES } from './travelModes'

export interface TravelModePickerProps {
  label?: string
  value: TravelMode
  onChange(mode: TravelMode): void
  disabled?: boolean
}

export function TravelModePicker({ label, value, onChange, disabled }: TravelModePickerProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  return (
    <View role="radiogroup" aria-label={label} style={styles.picker}>
      {label ? (
        <Text role="heading" style={styles.label}>
          {label}
        </Text>
      ) : null}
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

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    label: { color: palette.text, fontSize: 15, fontWeight: '600' },
    modes: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.sm },
    picker: { gap: spacing.sm },
  })
