import type { ReactNode } from 'react'
import {
  BackHandler,
  Keyboard,
  type ScrollViewProps,
  type StyleProp,
  type TextInputProps,
  type TextStyle,
  type ViewProps,
  type ViewStyle,
} from 'react-native'
import { KeyboardAvoidingView, KeyboardProvider } from 'react-native-keyboard-controller'
import type { Stop } from './once'

export interface AvoiderProps {
  /** What lies above the view on the screen, such as a header. */
  offset?: number
  style?: StyleProp<ViewStyle>
  children: ReactNode
}

/** Once, around the whole app. */
export function KeyboardRoot({ children }: { children: ReactNode }) {
  return (
    // the app draws under both bars: without these it would be moved out from there
    <KeyboardProvider statusBarTranslucent navigationBarTranslucent>
      {children}
    </KeyboardProvider>
  )
}

/** Pads its bottom by what the keyboard covers. */
export function KeyboardAvoider({ offset, style, children }: AvoiderProps) {
  return (
    <KeyboardAvoidingView behavior="padding" keyboardVerticalOffset={offset} style={style}>
      {children}
    </KeyboardAvoidingView>
  )
}

export function hideKeyboard(): void {
  Keyboard.dismiss()
}

export function isTyping(): boolean {
  return Keyboard.isVisible()
}

/**
 * The newest listener hears it first; true means handled, go no further. An open modal window gets Back as its
 * `onRequestClose` instead.
 */
export function onBack(pressed: () => boolean): Stop {
  const listener = BackHandler.addEventListener('hardwareBackPress', pressed)
  return () => listener.remove()
}

/** For long lists: a press reaches its row at once, and doesn't only hide the keyboard. */
export const pressesWhileTyping: Pick<ScrollViewProps, 'keyboardShouldPersistTaps'> = {
  keyboardShouldPersistTaps: 'handled',
}

/** For a list of results: dragging it brings out those that lie behind the keyboard. */
export const dragHidesKeyboard: Pick<ScrollViewProps, 'keyboardDismissMode'> = {
  keyboardDismissMode: 'on-drag',
}

/** The return key hides the keyboard. */
export const staysOnReturn: Pick<TextInputProps, 'blurOnSubmit'> = {}

/** For a field of several lines whose return key sends, and that stays ready for the next text. */
export function sendsOnReturn(send: () => void): Partial<TextInputProps> {
  return { onSubmitEditing: send, returnKeyType: 'send', submitBehavior: 'submit' }
}

/** For what stands beside a field, and is pressed in the middle of writing. */
export const keepsTyping: ViewProps = {}

/** The style of a field that is as high as its text. */
export const growsWithText: TextStyle = {}
