import { type ReactNode, useState } from 'react'
import { type StyleProp, View, type ViewStyle } from 'react-native'
import { useRowsMoved } from '../ui/useRowsMoved'

export interface LeavingRowsProps {
  ids: readonly string[]
  style?: StyleProp<ViewStyle>
  /** Drawn while there is a row. */
  children: ReactNode
}

/**
 * Around rows that go when they are pressed. Their room stays for a moment: what stands below would move up below the
 * finger, and get the second half of a double tap.
 */
export function LeavingRows({ ids, style, children }: LeavingRowsProps) {
  const untouchable = useRowsMoved(ids)
  const [height, setHeight] = useState(0)
  if (ids.length === 0 && !untouchable) return null
  return (
    <View
      onLayout={({ nativeEvent: { layout } }) => {
        if (!untouchable || layout.height > height) setHeight(layout.height)
      }}
      style={[style, untouchable, untouchable && { minHeight: height }]}
    >
      {ids.length > 0 ? children : null}
    </View>
  )
}
