import { useId } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { tapFeedback } from './feedback'
import { Glyph } from './Glyph'
import { useOff } from './sentForm'
import { Text } from './Text'
import { type Palette, spacing, usePalette, useThemedStyles } from './theme'

export interface RadioOption<Value extends string> {
  value: Value
  label: string
  hint?: string
}

export interface RadioGroupProps<Value extends string> {
  label: string
  options: readonly RadioOption<Value>[]
  value: Value | null
  onChange(value: NoInfer<Value>): void
  /** For a press on what is chosen already. */
  onSame?(): void
  disabled?: boolean
}

/** One of a few, each on a row of its own. */
export function RadioGroup<Value extends string>({
  label,
  options,
  value,
  onChange,
  onSame,
  disabled: isOff,
}: RadioGroupProps<Value>) {
  const { disabled, isPale } = useOff(isOff)
  const styles = useThemedStyles(makeStyles)
  const palette = usePalette()
  const id = useId()
  return (
    <View role="radiogroup" aria-label={label}>
      {options.map(option => {
        const chosen = option.value === value
        const hintId = `${id}-${option.value}`
        return (
          <Pressable
            key={option.value}
            role="radio"
            aria-checked={chosen}
            aria-label={option.label}
            accessibilityHint={option.hint}
            aria-describedby={option.hint ? hintId : undefined} // a browser knows no hint
            disabled={disabled}
            onPress={() => {
              if (chosen) return onSame?.()
              tapFeedback()
              onChange(option.value)
            }}
            style={({ pressed }) => [
              styles.row,
              chosen && styles.chosen,
              (pressed || isPale) && styles.dimmed,
            ]}
          >
            <Glyph
              name={chosen ? 'radio-button-on' : 'radio-button-off'}
              size={22}
              color={chosen ? palette.primary : palette.muted}
            />
            <View style={styles.texts}>
              <Text style={styles.label}>{option.label}</Text>
              {option.hint ? (
                <Text id={hintId} style={[styles.hint, chosen && styles.chosenHint]}>
                  {option.hint}
                </Text>
              ) : null}
            </View>
          </Pressable>
        )
      })}
    </View>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    chosen: { backgroundColor: palette.accentSoft, borderColor: palette.primary },
    chosenHint: { color: palette.text }, // muted is too faint on the tint
    dimmed: { opacity: 0.6 },
    hint: { color: palette.muted, fontSize: 13 },
    label: { color: palette.text, fontSize: 16 },
    row: {
      alignItems: 'center',
      borderColor: 'transparent',
      borderRadius: 12,
      borderWidth: 1,
      flexDirection: 'row',
      gap: spacing.md,
      minHeight: 48,
      paddingHorizontal: spacing.sm,
      paddingVertical: spacing.sm,
    },
    texts: { alignItems: 'flex-start', flex: 1, gap: 2 }, // beside the mark, also in other letters
  })
