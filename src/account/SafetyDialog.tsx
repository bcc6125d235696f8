import type { ReactNode } from 'react'
import { Pressable, ScrollView, StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { useReducedMotion } from '../ui/accessibility'
import { ErrorPopupHost } from '../ui/ErrorPopupHost'
import { Modal } from '../ui/Modal'
import { Text } from '../ui/Text'
import { type Palette, spacing, useThemedStyles } from '../ui/theme'

export interface SafetyDialogProps {
  title: string
  /** Above the title. */
  icon?: ReactNode
  onBack(): void
  /** With a name, a press beside the dialog goes back too. Without one it does nothing, as it may be a slip. */
  besideLabel?: string
  /** Stays in view below what scrolls. */
  footer?: ReactNode
  children?: ReactNode
}

/** Open for as long as it is drawn. */
export function SafetyDialog({ title, icon, onBack, besideLabel, footer, children }: SafetyDialogProps) {
  const styles = useThemedStyles(makeStyles)
  const insets = useSafeAreaInsets()
  const still = useReducedMotion()
  return (
    <Modal
      visible
      transparent
      statusBarTranslucent
      animationType={still ? 'none' : 'fade'}
      onRequestClose={onBack}
    >
      <View
        style={[
          styles.behind,
          { paddingBottom: insets.bottom + spacing.md, paddingTop: insets.top + spacing.md },
        ]}
      >
        {besideLabel ? (
          <Pressable
            role="button"
            aria-label={besideLabel}
            focusable={false}
            style={StyleSheet.absoluteFill}
            onPress={onBack}
          />
        ) : null}
        <View role="dialog" aria-label={title} style={styles.dialog}>
          <ScrollView
            key={title} // another title, another content: it begins at its top
            keyboardShouldPersistTaps="handled"
            style={styles.scroll}
            contentContainerStyle={styles.content}
          >
            {icon}
            <Text role="heading" style={styles.title}>
              {title}
            </Text>
            {children}
          </ScrollView>
          {footer ? <View style={styles.footer}>{footer}</View> : null}
        </View>
      </View>
      <ErrorPopupHost />
    </Modal>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    behind: {
      alignItems: 'center',
      backgroundColor: 'rgba(0,0,0,0.55)',
      flex: 1,
      justifyContent: 'center',
      paddingHorizontal: spacing.md,
    },
    content: { gap: spacing.md, padding: spacing.lg },
    dialog: {
      backgroundColor: palette.surface,
      borderColor: palette.border,
      borderRadius: 20,
      borderWidth: 1,
      flexShrink: 1,
      maxHeight: '85%',
      maxWidth: 440,
      overflow: 'hidden',
      width: '100%',
    },
    footer: { borderColor: palette.border, borderTopWidth: 1, gap: spacing.sm, padding: spacing.md },
    scroll: { flexGrow: 0, flexShrink: 1 },
    title: { color: palette.text, fontSize: 20, fontWeight: '700', textAlign: 'center' },
  })
