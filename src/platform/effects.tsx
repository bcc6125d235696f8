import type { ComponentType, ReactNode } from 'react'
import { Platform, type StyleProp, type ViewStyle } from 'react-native'
import { hasNative } from './native'
import { once } from './once'

export interface BlurProps {
  intensity: number
  tint: 'light' | 'dark'
  style?: StyleProp<ViewStyle>
  children?: ReactNode
}
export interface GradientProps {
  colors: readonly [string, string]
  style?: StyleProp<ViewStyle>
  children?: ReactNode
}

/** Without the native part the views load all the same, and then draw nothing. */
const canDraw = (native: string) => Platform.OS === 'web' || hasNative(native)

/** Null: a plain fill. */
export const loadBlurView = once<ComponentType<BlurProps>>(() => {
  if (!canDraw('ExpoBlur')) return null
  const { BlurView } = require('expo-blur') as typeof import('expo-blur')
  return function Blur(props: BlurProps) {
    return <BlurView {...props} />
  }
})

/** From the top left to the bottom right. Null: the first colour alone. */
export const loadLinearGradient = once<ComponentType<GradientProps>>(() => {
  if (!canDraw('ExpoLinearGradient')) return null
  const { LinearGradient } = require('expo-linear-gradient') as typeof import('expo-linear-gradient')
  return function Gradient({ colors, style, children }: GradientProps) {
    return (
      <LinearGradient colors={colors} start={{ x: 0, y: 0 }} end={{ x: 1, y: 1 }} style={style}>
        {children}
      </LinearGradient>
    )
  }
})
