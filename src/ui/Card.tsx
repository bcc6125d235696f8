import { StyleSheet, View, type ViewProps } from 'react-native'
import { type Palette, spacing, useThemedStyles } from './theme'

export interface CardProps extends ViewProps {
  /** For a list: its rows keep their distance themselves. */
  rows?: boolean
}

/** What belongs together on a screen, in a frame of its own. */
export function Card({ rows = false, style, ...view }: CardProps) {
  const styles = useThemedStyles(makeStyles)
  return <View {...view} style={[styles.card, rows && styles.rows, style]} />
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    card: {
      backgroundColor: palette.surface,
      borderColor: palette.border,
      borderRadius: 16,
      borderWidth: 1,
      gap: spacing.sm,
      padding: spacing.md,
    },
    rows: { gap: 0, paddingVertical: spacing.sm },
  })
