import { Pressable, type StyleProp, StyleSheet, type ViewStyle } from 'react-native'
import { tapFeedback } from '../../ui/feedback'
import { Glyph, type IconName } from '../../ui/Glyph'

export interface OverlayButtonProps {
  icon: IconName
  label: string
  disabled?: boolean
  onPress(): void
  style?: StyleProp<ViewStyle>
}

/** A button on a picture, which may have any colour. */
export function OverlayButton({ icon, label, disabled, onPress, style }: OverlayButtonProps) {
  return (
    <Pressable
      role="button"
      aria-label={label}
      disabled={disabled}
      hitSlop={6}
      onPress={() => {
        tapFeedback()
        onPress()
      }}
      style={({ pressed }) => [styles.button, (pressed || disabled) && styles.dimmed, style]}
    >
      <Glyph name={icon} size={24} color="#FFFFFF" />
    </Pressable>
  )
}

const styles = StyleSheet.create({
  button: {
    alignItems: 'center',
    backgroundColor: 'rgba(0,0,0,0.5)',
    borderRadius: 22,
    height: 44,
    justifyContent: 'center',
    width: 44,
  },
  dimmed: { opacity: 0.45 },
})
