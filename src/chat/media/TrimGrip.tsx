import { type ReactNode, useEffect, useRef, useState } from 'react'
import { PanResponder, type StyleProp, View, type ViewStyle } from 'react-native'

const STEP_MS = 1000
const KEYS: Record<string, number> = { ArrowDown: -1, ArrowLeft: -1, ArrowRight: 1, ArrowUp: 1 }

/** A browser would scroll, or select text, and take the finger away. */
const OWN_TOUCHES: object = { touchAction: 'none', userSelect: 'none' }

export interface TrimGripProps {
  /** Read aloud, with the value where there is one. */
  label: string
  value?: string
  onGrab(): void
  /** How far the finger is from where it came down. */
  onDrag(dx: number): void
  /** By a screen reader, or by a key. */
  onStep(byMs: number): void
  style: StyleProp<ViewStyle>
  children?: ReactNode
}

/** Something on the strip that is moved along it. */
export function TrimGrip({ label, value, onGrab, onDrag, onStep, style, children }: TrimGripProps) {
  const latest = useRef({ onGrab, onDrag })
  useEffect(() => {
    latest.current = { onGrab, onDrag }
  })
  const [touches] = useState(() =>
    PanResponder.create({
      onStartShouldSetPanResponder: () => true,
      onPanResponderTerminationRequest: () => false,
      onPanResponderGrant: () => latest.current.onGrab(),
      onPanResponderMove: (_, { dx }) => latest.current.onDrag(dx),
    }),
  )
  return (
    <View
      {...touches.panHandlers}
      accessible
      tabIndex={0}
      role="slider"
      aria-label={label}
      aria-valuetext={value}
      accessibilityActions={[{ name: 'increment' }, { name: 'decrement' }]}
      onAccessibilityAction={({ nativeEvent }) =>
        onStep(nativeEvent.actionName === 'increment' ? STEP_MS : -STEP_MS)
      }
      onKeyDown={event => {
        const by = KEYS[event.nativeEvent.key]
        if (!by) return
        event.preventDefault()
        onStep(by * STEP_MS)
      }}
      style={[OWN_TOUCHES, style]}
    >
      {children}
    </View>
  )
}
