import { type StyleProp, StyleSheet, type TextStyle, useWindowDimensions } from 'react-native'
import { fittingSize } from './fittingSize'
import { Text } from './Text'
import { type Palette, spacing, textStart, useThemedStyles } from './theme'

/** Of the icon at the start of a row. */
export const ROW_ICON = 22
const SIZE = 16

export interface RowLabelProps {
  label: string
  /** What the row has at its end. */
  endWidth: number
  hasIcon: boolean
  style?: StyleProp<TextStyle>
}

/** What a row of a list is about, never so large that a word is torn. */
export function RowLabel({ label, endWidth, hasIcon, style }: RowLabelProps) {
  const styles = useThemedStyles(makeStyles)
  const { width, fontScale } = useWindowDimensions()
  // the paddings of the screen and of its card, and a distance before and after the words
  const beside = 5 * spacing.md + endWidth + (hasIcon ? ROW_ICON + spacing.md : 0)
  const fitting = Math.min(styles.label.fontSize, fittingSize(label, (width - beside) / fontScale))
  return <Text style={[styles.label, { fontSize: Math.max(SIZE, fitting) }, style]}>{label}</Text>
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    label: { color: palette.text, flexShrink: 1, fontSize: SIZE, fontWeight: '500', textAlign: textStart },
  })
