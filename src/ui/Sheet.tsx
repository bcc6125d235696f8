import type { ReactNode } from 'react'
import { Pressable, ScrollView, StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { useTranslation } from '../i18n/i18n'
import { useReducedMotion } from './accessibility'
import { ErrorPopupHost } from './ErrorPopupHost'
import { Modal } from './Modal'
import { Text } from './Text'
import { type Palette, spacing, useThemedStyles } from './theme'

export interface WindowProps {
  visible: boolean
  /** On Back and on a press beside it; absent: it can't be dismissed. */
  onClose?(): void
  /** On Back alone, where a press beside the window does nothing. */
  onBack?(): void
  title?: string
  /** For screen readers, where the content has a heading of its own. */
  label?: string
  children?: ReactNode
}

/** A window at the bottom of the screen, as high as its content and scrolling when that is too much. */
export function BottomSheet(props: WindowProps) {
  return <Window {...props} place="bottom" />
}

/** A window in the middle of the screen, for a question. */
export function Dialog(props: WindowProps) {
  return <Window {...props} place="centre" />
}

function Window({
  visible,
  onClose,
  onBack = onClose,
  title,
  label = title,
  children,
  place,
}: WindowProps & { place: 'bottom' | 'centre' }) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const insets = useSafeAreaInsets()
  const still = useReducedMotion()
  const atBottom = place === 'bottom'
  const animation = atBottom ? 'slide' : 'fade'
  return (
    <Modal
      visible={visible}
      transparent
      statusBarTranslucent
      animationType={still ? 'none' : animation}
      onRequestClose={() => onBack?.()}
    >
      <View
        style={[
          styles.behind,
          atBottom ? styles.atBottom : styles.inMiddle,
          { paddingTop: insets.top + spacing.lg },
        ]}
      >
        <Pressable
          style={StyleSheet.absoluteFill}
          aria-label={onClose ? t('common.back') : undefined}
          role={onClose ? 'button' : undefined}
          disabled={!onClose}
          focusable={false}
          onPress={onClose}
        />
        <View
          role="dialog"
          aria-label={label}
          style={[styles.window, atBottom ? styles.sheet : styles.dialog]}
        >
          <ScrollView
            keyboardShouldPersistTaps="handled"
            contentContainerStyle={[
              styles.content,
              { paddingBottom: spacing.lg + (atBottom ? insets.bottom : 0) },
            ]}
          >
            {title ? (
              <Text role="heading" style={styles.title}>
                {title}
              </Text>
            ) : null}
            {children}
          </ScrollView>
        </View>
      </View>
      {visible ? <ErrorPopupHost /> : null}
    </Modal>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    atBottom: { justifyContent: 'flex-end' },
    behind: { backgroundColor: 'rgba(0,0,0,0.55)', flex: 1 },
    content: { gap: spacing.md, paddingHorizontal: spacing.lg, paddingTop: spacing.lg },
    dialog: { alignSelf: 'center', borderRadius: 20, maxWidth: 460, width: '88%' },
    inMiddle: { justifyContent: 'center', paddingBottom: spacing.lg },
    sheet: {
      alignSelf: 'center',
      borderTopEndRadius: 24,
      borderTopStartRadius: 24,
      maxWidth: 640,
      width: '100%',
    },
    title: { color: palette.text, fontSize: 20, fontWeight: '700' },
    window: {
      backgroundColor: palette.surface,
      borderColor: palette.border,
      borderWidth: 1,
      flexShrink: 1,
      overflow: 'hidden',
    },
  })
