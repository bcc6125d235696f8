import { StyleSheet, useWindowDimensions } from 'react-native'
import { fittingSize } from './fittingSize'
import type { IconName, MciName } from './Glyph'
import { IconText } from './IconText'
import { type Palette, spacing, useThemedStyles } from './theme'

/** Of the window, what a dialog takes. */
const DIALOG = 0.88

/** The title of a window that has an icon before it, never so large that a word is cut. */
export function WindowTitle({ icon, mci, children }: { icon?: IconName; mci?: MciName; children: string }) {
  const styles = useThemedStyles(makeStyles)
  const { width, fontScale } = useWindowDimensions()
  const beside = 2 * spacing.lg + spacing.sm + 1.1 * styles.title.fontSize // paddings, and the icon
  const fitting = fittingSize(children, (DIALOG * width - beside) / fontScale)
  return (
    <IconText
      role="heading"
      icon={icon}
      mci={mci}
      style={[styles.title, { fontSize: Math.min(styles.title.fontSize, fitting) }]}
    >
      {children}
    </IconText>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({ title: { color: palette.text, fontSize: 20, fontWeight: '700' } })
