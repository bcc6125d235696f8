import type { ComponentRef, Ref } from 'react'
import { Text as NativeText, StyleSheet, type TextProps } from 'react-native'
import { currentLanguage, isRTLLanguage } from '../i18n/i18n'
import { isRightToLeft } from '../platform/direction'
import { fontsReady } from './fonts'
import { childrenText, directionStyle, firstStrongDir } from './textDirection'
import { fontStyleFor } from './typeface'

export type { TextProps }

/**
 * Every text of the app: in the direction of its own first letter, and in the app's typeface. A heading is one below
 * the screen's title, unless it is that title.
 */
export function Text({
  style,
  children,
  ...props
}: TextProps & { ref?: Ref<ComponentRef<typeof NativeText>> }) {
  const flat = StyleSheet.flatten(style) ?? {}
  const text = childrenText(children)
  const rightToLeft = isRightToLeft() || isRTLLanguage(currentLanguage())
  return (
    <NativeText
      textBreakStrategy="simple"
      aria-level={props.role === 'heading' ? '2' : undefined}
      {...props}
      style={[
        style,
        directionStyle(firstStrongDir(text), flat.textAlign, rightToLeft),
        fontsReady() ? fontStyleFor(flat, text) : undefined,
      ]}
    >
      {children}
    </NativeText>
  )
}
