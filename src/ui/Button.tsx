import { Pressable } from 'react-native'
import { Text } from './Text'
import { spacing, usePalette } from './theme'

export interface ButtonProps {
  label: string
  onPress(): void
  disabled?: boolean
  variant?: 'primary' | 'secondary'
  icon?: string
}

export function Button({ label, onPress, disabled }: ButtonProps) {
  const palette = usePalette()
  return (
    <Pressable
      role="button"
      aria-label={label}
      disabled={disabled}
      onPress={onPress}
      style={{ backgroundColor: palette.primary, padding: spacing.md, borderRadius: 12 }}
    >
      <Text style={{ color: palette.primaryText, textAlign: 'center' }}>{label}</Text>
    </Pressable>
  )
}
