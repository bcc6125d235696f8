import { type ComponentProps, type ComponentType, createContext, type ReactNode, useContext } from 'react'
import { Modal as NativeModal, StyleSheet, View } from 'react-native'
import { currentLanguage, isRTLLanguage } from '../i18n/i18n'
import { isRightToLeft } from '../platform/direction'
import { KeyboardAvoider } from '../platform/keyboard'
import { nativeDir, webDir } from './theme'

/**
 * What hides the content of every window while the app is locked. It belongs to the account, which is built on
 * these controls, so the root hands it in.
 */
export const ModalCover = createContext<ComponentType | null>(null)

export interface ModalProps extends Omit<ComponentProps<typeof NativeModal>, 'children'> {
  /** Asked when the user goes back; the caller decides whether to close. */
  onRequestClose(): void
  /** The caller places its content itself, on the screen's own coordinates. */
  ownDirection?: boolean
  children?: ReactNode
}

export function Modal({ ownDirection, children, ...native }: ModalProps) {
  const Cover = useContext(ModalCover)
  const direction = isRightToLeft() || isRTLLanguage(currentLanguage()) ? 'rtl' : 'ltr'
  const cover = Cover ? <Cover /> : null
  return (
    <NativeModal {...native}>
      {ownDirection ? (
        <>
          {children}
          {cover}
        </>
      ) : (
        <View {...webDir(direction)} style={[styles.fill, nativeDir(direction)]}>
          <KeyboardAvoider style={styles.fill}>{children}</KeyboardAvoider>
          {cover}
        </View>
      )}
    </NativeModal>
  )
}

const styles = StyleSheet.create({ fill: { flex: 1, pointerEvents: 'box-none' } })
