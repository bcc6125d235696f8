import type { ReactNode } from 'react'
import { View } from 'react-native'
import { Text } from './Text'
import { spacing, usePalette } from './theme'

export interface ScreenProps {
  title?: string
  subtitle?: string
  children?: ReactNode
}

export function Screen({ title, subtitle, children }: ScreenProps) {
  const palette = usePalette()
  return (
    <View style={{ flex: 1, padding: spacing.lg, gap: spacing.md, backgroundColor: palette.background }}>
      {title ? <Text role="heading">{title}</Text> : null}
      {subtitle ? <Text>{subtitle}</Text> : null}
      {children}
    </View>
  )
}
