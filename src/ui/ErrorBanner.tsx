import { useEffect, useRef } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { useLargeTargets } from './accessibility'
import { type PopupMessage, showPopup } from './popups'
import { Text } from './Text'
import { type Palette, spacing, useThemedStyles } from './theme'

export interface BannerProps {
  message?: string | null
  tone?: PopupMessage['tone']
  actionLabel?: string
  onAction?(): void
}

/** Draws nothing: each new message pops up. */
export function ErrorPopup({ message, tone = 'error', actionLabel, onAction }: BannerProps) {
  const action = useRef({})
  useEffect(() => {
    action.current = actionLabel && onAction ? { actionLabel, onAction } : {}
  })
  useEffect(() => {
    if (message) showPopup({ message, tone, ...action.current })
  }, [message, tone])
  return null
}

/** An error pops up; what is only to be known stands in the screen. */
export function ErrorBanner({ tone = 'error', ...banner }: BannerProps) {
  if (tone === 'error') return <ErrorPopup {...banner} />
  return <InlineBanner tone={tone} {...banner} />
}

function InlineBanner({ message, tone, actionLabel, onAction }: BannerProps) {
  const styles = useThemedStyles(makeStyles)
  const large = useLargeTargets()
  return (
    <View style={[styles.banner, tone === 'success' && styles.success]}>
      <Text role="alert" style={styles.message}>
        {message}
      </Text>
      {actionLabel && onAction ? (
        <Pressable
          role="button"
          aria-label={actionLabel}
          onPress={onAction}
          style={large && styles.largeAction}
        >
          <Text style={styles.action}>{actionLabel}</Text>
        </Pressable>
      ) : null}
    </View>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    action: { color: palette.primary, fontSize: 14, fontWeight: '600' },
    banner: {
      alignItems: 'center',
      backgroundColor: palette.surface,
      borderColor: palette.border, // else it can't be told from a window, which has the same ground
      borderRadius: 10,
      borderWidth: 1,
      flexDirection: 'row',
      flexWrap: 'wrap', // beside a large text the action would leave too little room for the message
      gap: spacing.sm,
      padding: spacing.md,
    },
    largeAction: { justifyContent: 'center', minHeight: 44, minWidth: 44 },
    message: { color: palette.text, flexBasis: 160, flexGrow: 1, flexShrink: 1, fontSize: 14 },
    success: { backgroundColor: palette.successBg, borderColor: palette.successBg },
  })
