import type { ComponentProps } from 'react'
import { type StyleProp, StyleSheet, type TextStyle } from 'react-native'
import { Ionicons, MaterialCommunityIcons } from '../platform/fonts'
import { usePalette } from './theme'

export type IconName = ComponentProps<typeof Ionicons>['name']
export type MciName = ComponentProps<typeof MaterialCommunityIcons>['name']

export interface GlyphProps {
  name?: IconName
  /** A name of the Material Design Icons community set; it wins over `name`. */
  mci?: MciName
  style?: StyleProp<TextStyle>
  size?: number
  color?: string
}

/** An icon. What it means is always said beside it, so screen readers pass it over. */
export function Glyph({ name = 'ellipse', mci, style, size, color }: GlyphProps) {
  const palette = usePalette()
  const flat = StyleSheet.flatten(style) ?? {}
  const look = {
    size: size ?? (typeof flat.fontSize === 'number' ? flat.fontSize : 16),
    color: color ?? (typeof flat.color === 'string' ? flat.color : palette.text),
    style,
    'aria-hidden': true,
    importantForAccessibility: 'no' as const,
  }
  return mci ? <MaterialCommunityIcons name={mci} {...look} /> : <Ionicons name={name} {...look} />
}
