import { StyleSheet, View } from 'react-native'
import { Button } from './Button'
import { Glyph, type IconName } from './Glyph'
import { InlineIconText } from './IconText'
import { type Palette, spacing, usePalette, useThemedStyles } from './theme'

const DISC = 72

export interface EmptyStateProps {
  icon: IconName
  text: string
  /** What fills the place; absent where the screen offers it anyway. */
  action?: { label: string; icon?: IconName; onPress(): void }
}

/** In place of a list without anything in it: what would stand there, and the way to it. */
export function EmptyState({ icon, text, action }: EmptyStateProps) {
  const styles = useThemedStyles(makeStyles)
  const palette = usePalette()
  return (
    <View style={styles.block}>
      <View style={styles.disc}>
        <Glyph name={icon} size={32} color={palette.primary} />
      </View>
      <InlineIconText text={text} style={styles.text} />
      {action ? <Button {...action} /> : null}
    </View>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    block: {
      alignItems: 'center',
      gap: spacing.md,
      paddingHorizontal: spacing.md,
      paddingVertical: spacing.xl,
    },
    disc: {
      alignItems: 'center',
      backgroundColor: palette.accentSoft,
      borderRadius: DISC / 2,
      height: DISC,
      justifyContent: 'center',
      width: DISC,
    },
    text: { color: palette.text, fontSize: 16, maxWidth: 360, textAlign: 'center' },
  })
