import type { ReactNode } from 'react'
import { ScrollView, StyleSheet } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { GlowIcon } from '../ui/GlowIcon'
import type { IconName } from '../ui/Glyph'
import { Text } from '../ui/Text'
import { type Palette, spacing, useThemedStyles } from '../ui/theme'

export interface ServerGateProps {
  icon: IconName
  title: string
  body: string
  hint?: string
  children?: ReactNode
}

/** What stands in place of the app when the server won't serve it. */
export function ServerGate({ icon, title, body, hint, children }: ServerGateProps) {
  const styles = useThemedStyles(makeStyles)
  const insets = useSafeAreaInsets()
  return (
    <ScrollView
      role="alert"
      style={styles.screen}
      contentContainerStyle={[styles.content, { paddingTop: insets.top + spacing.xl }]}
    >
      <GlowIcon name={icon} size="lg" />
      <Text role="heading" style={styles.title}>
        {title}
      </Text>
      <Text style={styles.body}>{body}</Text>
      {hint ? <Text style={styles.hint}>{hint}</Text> : null}
      {children}
    </ScrollView>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    body: { color: palette.text, fontSize: 16, lineHeight: 23, textAlign: 'center' },
    content: {
      alignItems: 'center',
      flexGrow: 1,
      gap: spacing.md,
      justifyContent: 'center',
      padding: spacing.xl,
    },
    hint: { color: palette.muted, fontSize: 14, lineHeight: 20, textAlign: 'center' },
    screen: { backgroundColor: palette.background, flex: 1 },
    title: { color: palette.text, fontSize: 24, fontWeight: '700', textAlign: 'center' },
  })
