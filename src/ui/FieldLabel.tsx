import { StyleSheet } from 'react-native'
import { Text, type TextProps } from './Text'
import { type Palette, textStart, useThemedStyles } from './theme'

/** What a form asks for: in the same letters above a field and above a row of choices. */
export function FieldLabel(props: TextProps) {
  return <Text {...props} style={useThemedStyles(makeStyles).label} />
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    label: { color: palette.text, fontSize: 16, fontWeight: '600', textAlign: textStart },
  })
