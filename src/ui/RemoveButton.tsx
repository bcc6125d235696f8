import { Pressable } from 'react-native'
import { useLargeTargets } from './accessibility'
import { tapFeedback } from './feedback'
import { Glyph } from './Glyph'
import { useOff } from './sentForm'
import { usePalette } from './theme'

const REACH = 10

export interface RemoveButtonProps {
  /** Read aloud: what it removes. */
  label: string
  onPress(): void
  size?: number
  disabled?: boolean
}

/** A small cross behind what it removes. It takes the room of its icon, and answers to presses beside it. */
export function RemoveButton({ label, onPress, size = 16, disabled: isOff }: RemoveButtonProps) {
  const { disabled } = useOff(isOff)
  const palette = usePalette()
  const reach = useLargeTargets() ? Math.max(REACH, (44 - size) / 2) : REACH
  return (
    <Pressable
      role="button"
      aria-label={label}
      disabled={disabled}
      onPress={() => {
        tapFeedback()
        onPress()
      }}
      // not hitSlop, which a browser doesn't know; round for the ring of the keyboard's focus
      style={{ borderRadius: size, margin: -reach, padding: reach }}
    >
      <Glyph name="close" size={size} color={palette.muted} />
    </Pressable>
  )
}
