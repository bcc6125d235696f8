import { Pressable, StyleSheet, View } from 'react-native'
import { tapFeedback } from '../ui/feedback'
import { Text } from '../ui/Text'
import { type Palette, spacing, useThemedStyles } from '../ui/theme'

export interface UndoToastProps {
  message: string
  undoLabel: string
  onUndo(): void
  /** From the lower edge of the screen. */
  bottom: number
}

export function UndoToast({ message, undoLabel, onUndo, bottom }: UndoToastProps) {
  const styles = useThemedStyles(makeStyles)
  return (
    <View style={[styles.layer, { bottom }]}>
      <View role="alert" aria-live="polite" style={styles.toast}>
        <Text style={styles.message}>{message}</Text>
        <Pressable
          role="button"
          hitSlop={12}
          onPress={() => {
            tapFeedback()
            onUndo()
          }}
          style={styles.button}
        >
          <Text style={styles.undo}>{undoLabel}</Text>
        </Pressable>
      </View>
    </View>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    button: { alignItems: 'center', justifyContent: 'center', minHeight: 44, minWidth: 44 },
    layer: { alignItems: 'center', insetInline: spacing.md, pointerEvents: 'box-none', position: 'absolute' },
    message: { color: palette.text, flex: 1, fontSize: 15, fontWeight: '600' },
    toast: {
      alignItems: 'center',
      backgroundColor: palette.surface,
      borderColor: palette.border,
      borderRadius: 14,
      borderWidth: 1,
      boxShadow: '0 6px 16px rgba(0,0,0,0.35)',
      flexDirection: 'row',
      gap: spacing.md,
      maxWidth: 608,
      paddingHorizontal: spacing.md,
      width: '100%',
    },
    undo: { color: palette.primary, fontSize: 15, fontWeight: '700' },
  })
