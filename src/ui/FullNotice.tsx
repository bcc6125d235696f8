import type { ReactNode } from 'react'
import { ScrollView, type ScrollViewProps, StyleSheet } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { useSides } from './sides'
import { Text } from './Text'
import { type Palette, spacing, useThemedStyles } from './theme'

export interface FullNoticeProps extends ScrollViewProps {
  /** An icon, or whatever stands above the text. */
  picture: ReactNode
  title?: string
  body?: string
  children?: ReactNode
}

/** A whole screen with one thing to say, and what can be done about it. */
export function FullNotice({ picture, title, body, children, ...view }: FullNoticeProps) {
  const styles = useThemedStyles(makeStyles)
  const insets = useSafeAreaInsets()
  const { start, end } = useSides()
  return (
    <ScrollView
      {...view}
      style={styles.screen}
      contentContainerStyle={[
        styles.content,
        {
          paddingBottom: insets.bottom + spacing.xl,
          paddingEnd: end + spacing.xl,
          paddingStart: start + spacing.xl,
          paddingTop: insets.top + spacing.xl,
        },
      ]}
    >
      {picture}
      {title ? (
        <Text role="heading" style={styles.title}>
          {title}
        </Text>
      ) : null}
      {body ? <Text style={styles.body}>{body}</Text> : null}
      {children}
    </ScrollView>
  )
}

export function NoticeHint({ children }: { children: string }) {
  return <Text style={useThemedStyles(makeStyles).hint}>{children}</Text>
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    body: { color: palette.text, fontSize: 16, lineHeight: 23, textAlign: 'center' },
    content: {
      alignItems: 'center',
      flexGrow: 1,
      gap: spacing.md,
      justifyContent: 'center',
    },
    hint: { color: palette.muted, fontSize: 14, lineHeight: 20, textAlign: 'center' },
    screen: { backgroundColor: palette.background, flex: 1 },
    title: { color: palette.text, fontSize: 24, fontWeight: '700', textAlign: 'center' },
  })
