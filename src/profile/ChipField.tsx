import { StyleSheet, View } from 'react-native'
import { Chip } from '../ui/Chip'
import { FieldLabel } from '../ui/FieldLabel'
import { Text } from '../ui/Text'
import { type Palette, spacing, textStart, useThemedStyles } from '../ui/theme'

export interface ChipFieldProps<Value extends string> {
  label: string
  hint: string
  options: readonly { value: Value; label: string }[]
  value: Value | null
  onPress(value: Value): void
}

/** One of a few, in a row of chips. */
export function ChipField<Value extends string>({
  label,
  hint,
  options,
  value,
  onPress,
}: ChipFieldProps<Value>) {
  const styles = useThemedStyles(makeStyles)
  return (
    <View style={styles.field}>
      <FieldLabel>{label}</FieldLabel>
      <View role="radiogroup" aria-label={label} style={styles.chips}>
        {options.map(option => (
          <Chip
            key={option.value}
            label={option.label}
            selected={option.value === value}
            onPress={() => onPress(option.value)}
          />
        ))}
      </View>
      <Text style={styles.hint}>{hint}</Text>
    </View>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    chips: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.sm },
    field: { gap: spacing.sm },
    hint: { color: palette.muted, fontSize: 13, textAlign: textStart },
  })
