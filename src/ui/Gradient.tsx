import type { ReactNode } from 'react'
import { type StyleProp, View, type ViewStyle } from 'react-native'
import { loadLinearGradient } from '../platform/effects'

export interface GradientProps {
  colors: readonly [string, string]
  style?: StyleProp<ViewStyle>
  children?: ReactNode
}

/** From the top left to the bottom right; flat where the device can't draw one. */
export function Gradient({ colors, style, children }: GradientProps) {
  const Native = loadLinearGradient()
  if (!Native) return <View style={[{ backgroundColor: colors[0] }, style]}>{children}</View>
  return (
    <Native colors={colors} style={style}>
      {children}
    </Native>
  )
}
