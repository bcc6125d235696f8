import type { ReactNode } from 'react'
import { type TextInputProps, View } from 'react-native'
import { isRightToLeft } from './direction'
import type { AvoiderProps } from './keyboard'
import type { Stop } from './once'

/** Start and end sides follow the nearest view with a `dir`, not the page; the types don't know it. */
const direction = { dir: isRightToLeft() ? 'rtl' : 'ltr' }

export function KeyboardRoot({ children }: { children: ReactNode }) {
  return (
    <View {...direction} style={{ flex: 1 }}>
      {children}
    </View>
  )
}

export function KeyboardAvoider({ style, children }: AvoiderProps) {
  return <View style={style}>{children}</View>
}

export function hideKeyboard(): void {
  if (document.activeElement instanceof HTMLElement) document.activeElement.blur()
}

export function isTyping(): boolean {
  return document.activeElement?.matches('input, textarea') ?? false
}

const listeners: (() => boolean)[] = []

export function onBack(pressed: () => boolean): Stop {
  const entry = () => pressed() // the same function may listen twice
  listeners.unshift(entry)
  return () => {
    const at = listeners.indexOf(entry)
    if (at >= 0) listeners.splice(at, 1)
  }
}

// at the window, where it arrives only when no modal window has taken it for its own
window.addEventListener('keyup', event => {
  if (event.key === 'Escape') [...listeners].some(pressed => pressed())
})

export const pressesWhileTyping = {}

/** Here it would take the focus from the search whenever the list scrolls by itself. */
export const dragHidesKeyboard = {}

/** A field of one line would lose the focus with the return key. */
export const staysOnReturn = { blurOnSubmit: false }

/** One of several lines that submits by itself would lose it too. */
export function sendsOnReturn(send: () => void): Partial<TextInputProps> {
  return {
    onKeyPress(event) {
      const { key, shiftKey, isComposing } = event.nativeEvent as unknown as KeyboardEvent
      if (key !== 'Enter' || shiftKey || isComposing) return
      event.preventDefault()
      send()
    },
  }
}

/** A mouse would give the focus to the button: what one types next would press it, or be lost. */
export const keepsTyping: object = {
  onMouseDown(event: MouseEvent) {
    if (!(event.target as Element).matches('input, textarea')) event.preventDefault()
  },
}

export const growsWithText = { fieldSizing: 'content' } as object
