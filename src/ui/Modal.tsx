import { useIsFocused } from 'expo-router'
import {
  type ComponentProps,
  type ComponentRef,
  type ComponentType,
  createContext,
  type ReactNode,
  useContext,
  useEffect,
  useRef,
  useState,
} from 'react'
import {
  Modal as NativeModal,
  Pressable,
  StyleSheet,
  useWindowDimensions,
  View,
  type ViewStyle,
} from 'react-native'
import { currentLanguage, isRTLLanguage } from '../i18n/i18n'
import { isRightToLeft } from '../platform/direction'
import { KeyboardAvoider } from '../platform/keyboard'
import { setWindowShown } from '../platform/page'
import { useCounted } from './openWindows'
import { nativeDir, webDir } from './theme'
import { Opening } from './useSeen'

/**
 * What hides the content of every window while the app is locked; null: it isn't. It belongs to the account,
 * which is built on these controls, and is handed in.
 */
export const ModalCover = createContext<ComponentType | null>(null)

export interface ModalProps extends Omit<ComponentProps<typeof NativeModal>, 'children'> {
  /** Asked when the user goes back; the caller decides whether to close. */
  onRequestClose(): void
  /** The caller places its content itself, on the screen's own coordinates. It is closed when the phone is turned. */
  ownDirection?: boolean
  children?: ReactNode
}

/**
 * Counts the openings. A browser leaves a window where it was first built, under those that came later; built
 * anew for each opening, the one that opens last lies on top, as on the phone.
 */
function useOpenings(visible: boolean): number {
  const [last, setLast] = useState({ visible, openings: visible ? 1 : 0 })
  if (last.visible !== visible) setLast({ visible, openings: last.openings + (visible ? 1 : 0) })
  return last.openings
}

const WindowShown = createContext(true)

/** False in a window that is not on the screen, though it is open: whatever is said there, nobody hears. */
export const useWindowShown = () => useContext(WindowShown)

/**
 * The phone takes a window down while another screen covers the one it belongs to, and shows it again with that. One
 * that opens below another screen stands above it. That is right for most, above all where something was typed. A menu
 * or a choice that would only be in the way by then is closed for good: `useUntilLeft`, where it is opened.
 */
function useIsOnScreen(): boolean {
  const inFront = useIsFocused()
  const [openedBelow, setOpenedBelow] = useState(!inFront)
  if (inFront && openedBelow) setOpenedBelow(false)
  return inFront || openedBelow
}

/** A browser that looks for the window's first or last control would else give it the focus. */
function keepFocusOut(view: ComponentRef<typeof View> | null): void {
  if (view) view.focus = () => undefined
}

export interface BesideProps {
  /** What a press does, for screen readers. */
  label: string
  /** Absent: the window can't be closed. */
  onPress?(): void
  style?: ViewStyle
}

/** All that lies beside a window, and closes it when it is pressed. */
export function Beside({ label, onPress, style }: BesideProps) {
  return (
    <Pressable
      ref={keepFocusOut}
      accessible={onPress !== undefined} // else a screen reader would stop at something without a name
      role={onPress && 'button'}
      aria-label={onPress && label}
      disabled={!onPress}
      tabIndex={-1}
      onPress={onPress}
      style={[styles.beside, style]}
    />
  )
}

export function Modal(props: ModalProps) {
  const openings = useOpenings(props.visible ?? true)
  if (openings === 0) return null // nobody has opened it yet
  return <OpenedWindow key={openings} {...props} />
}

function OpenedWindow({ ownDirection, onRequestClose, children, ...native }: ModalProps) {
  const Cover = useContext(ModalCover)
  const isShown = useIsOnScreen()
  const content = useRef<ComponentRef<typeof View>>(null)
  useEffect(() => setWindowShown(content.current, isShown), [isShown])
  useCounted(isShown && native.visible !== false)
  const { width } = useWindowDimensions()
  const [widthThen] = useState(width)
  const hasStrayed = ownDirection && width !== widthThen
  // biome-ignore lint/correctness/useExhaustiveDependencies: once, for what it would be beside stands elsewhere now
  useEffect(() => {
    if (hasStrayed) onRequestClose()
  }, [hasStrayed])
  if (!isShown && native.visible === false) return null // it can't fade out unseen, and would do so on its return
  const direction = isRightToLeft() || isRTLLanguage(currentLanguage()) ? 'rtl' : 'ltr'
  const above = (
    <>
      <Opening />
      {Cover ? <Cover /> : null}
    </>
  )
  return (
    <NativeModal
      {...native}
      onRequestClose={() => {
        if (!Cover && isShown) onRequestClose() // nobody is to close what can't be seen
      }}
    >
      <WindowShown value={isShown}>
        {ownDirection ? (
          <>
            <View ref={content} collapsable={false} aria-hidden={Cover !== null} style={styles.fill}>
              {children}
            </View>
            {above}
          </>
        ) : (
          <View {...webDir(direction)} style={[styles.fill, nativeDir(direction)]}>
            <View ref={content} collapsable={false} aria-hidden={Cover !== null} style={styles.fill}>
              <KeyboardAvoider style={styles.fill}>{children}</KeyboardAvoider>
            </View>
            {above}
          </View>
        )}
      </WindowShown>
    </NativeModal>
  )
}

const styles = StyleSheet.create({
  beside: { ...StyleSheet.absoluteFill, outlineWidth: 0 }, // a ring around the whole screen says nothing
  fill: { flex: 1, pointerEvents: 'box-none' },
})
