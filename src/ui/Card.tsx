import { StyleSheet, View, type ViewProps } from 'react-native'
import { type Palette, spacing, useThemedStyles } from './theme'

/** What belongs together on a screen, in a frame of its own. */
export function Card({ style, ...view }: ViewProps) {
  return <View {...view} style={[useThemedStyles(makeStyles).card, style]} />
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
  })
