import { type ComponentRef, createContext, type Ref, use } from 'react'
import { Text as NativeText, StyleSheet, type TextProps } from 'react-native'
import { currentLanguage, isRTLLanguage } from '../i18n/i18n'
import { isRightToLeft } from '../platform/direction'
import { fontsReady } from './fonts'
import { childrenText, directionStyle, firstStrongDir } from './textDirection'
import { fontStyleFor } from './typeface'

export type { TextProps }

/** Of the headings inside. They are one below the title of the screen or window, unless there is none above them. */
export const HeadingLevel = createContext<'1' | '2'>('2')

/** A phone takes `aria-live` from views alone, and doesn't know that an alert is to be read aloud. */
function liveRegion({ role, 'aria-live': live }: TextProps): TextProps['accessibilityLiveRegion'] {
  if (live) return live === 'off' ? 'none' : live
  return role === 'alert' || role === 'status' ? 'polite' : undefined
}

/** Every text of the app: in the direction of its own first letter, and in the app's typeface. */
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
      aria-level={props.role === 'heading' ? use(HeadingLevel) : undefined}
      accessibilityLiveRegion={liveRegion(props)}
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
