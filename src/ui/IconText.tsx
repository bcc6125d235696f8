import type { ReactNode } from 'react'
import { type StyleProp, StyleSheet, type TextStyle, View, type ViewStyle } from 'react-native'
import { Glyph, type IconName, type MciName } from './Glyph'
import { Text } from './Text'
import { type Palette, usePalette } from './theme'

const FONT_SIZE = 15

function fontSizeOf(style: StyleProp<TextStyle>): number {
  const size = StyleSheet.flatten(style)?.fontSize
  return typeof size === 'number' ? size : FONT_SIZE
}

export interface IconTextProps {
  /** A view around it would be no heading on a phone. */
  role?: 'heading'
  icon?: IconName
  mci?: MciName
  style?: StyleProp<TextStyle>
  iconColor?: string
  numberOfLines?: number
  containerStyle?: StyleProp<ViewStyle>
  children?: ReactNode
}

export function IconText({
  role,
  icon,
  mci,
  style,
  iconColor,
  numberOfLines,
  containerStyle,
  children,
}: IconTextProps) {
  return (
    <View style={[styles.row, containerStyle]}>
      <Glyph
        name={icon}
        mci={mci}
        style={[style, iconColor !== undefined && { color: iconColor }]}
        size={Math.round(fontSizeOf(style) * 1.1)}
      />
      <Text role={role} style={[style, styles.text]} numberOfLines={numberOfLines}>
        {children}
      </Text>
    </View>
  )
}

const EMOJI = /([\u{1F44D}\u{1F44E}\u{1F91D}])\uFE0F?/u

const ICONS: Record<string, (palette: Palette) => { name?: IconName; mci?: MciName; color: string }> = {
  '👍': palette => ({ name: 'thumbs-up', color: palette.live }),
  '👎': palette => ({ name: 'thumbs-down', color: palette.danger }),
  '🤝': palette => ({ mci: 'handshake', color: palette.primary }),
}

export interface InlineIconTextProps {
  text: string
  style?: StyleProp<TextStyle>
  numberOfLines?: number
}

/** A text whose thumbs and handshakes are drawn as icons; it is read aloud as it is written. */
export function InlineIconText({ text, style, numberOfLines }: InlineIconTextProps) {
  const palette = usePalette()
  const size = Math.round(fontSizeOf(style) * 1.15)
  return (
    <Text style={style} numberOfLines={numberOfLines} aria-label={text}>
      {text.split(EMOJI).map((piece, index) => {
        const icon = index % 2 === 1 ? ICONS[piece] : undefined
        return icon ? <Glyph key={index} size={size} {...icon(palette)} /> : piece
      })}
    </Text>
  )
}

const styles = StyleSheet.create({
  row: { alignItems: 'center', flexDirection: 'row', gap: 6 },
  text: { flexShrink: 1 },
})
