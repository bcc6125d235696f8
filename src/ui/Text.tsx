import { Text as NativeText, type TextProps } from 'react-native'
import { usePalette } from './theme'

export function Text({ style, ...props }: TextProps) {
  const palette = usePalette()
  return <NativeText {...props} style={[{ color: palette.text }, style]} />
}
