import { useCallback, useEffect, useRef } from 'react'
import { StyleSheet, View } from 'react-native'
import { useTranslation } from '../i18n/i18n'
import { Button } from './Button'
import { Glyph } from './Glyph'
import { Text } from './Text'
import { type Palette, spacing, usePalette, useThemedStyles } from './theme'
import { useFresh } from './useFresh'
import { useGuarded } from './useGuarded'

export interface LoadErrorStateProps {
  message: string
  /** With `quietly` nobody has pressed: another failure is not told. */
  onRetry(quietly?: boolean): unknown
}

/** In place of content that failed to load. Tries again by itself when the app comes back. */
export function LoadErrorState({ message, onRetry }: LoadErrorStateProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const palette = usePalette()
  const attempt = async (quietly?: boolean) => {
    try {
      await onRetry(quietly)
    } catch {} // whoever loads says why it failed again
  }
  const retry = useGuarded(() => attempt())
  const latest = useRef(attempt)
  useEffect(() => {
    latest.current = attempt
  })
  useFresh(
    useCallback(quietly => {
      if (quietly) void latest.current(true)
    }, []),
  )
  return (
    <View style={styles.block}>
      <Glyph name="cloud-offline-outline" size={32} color={palette.muted} />
      <Text role="alert" style={styles.message}>
        {message}
      </Text>
      <Button
        variant="secondary"
        icon="refresh-outline"
        label={t('common.retry')}
        disabled={retry.busy}
        onPress={retry.run}
      />
    </View>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    block: {
      alignItems: 'center',
      gap: spacing.sm,
      paddingHorizontal: spacing.md,
      paddingVertical: spacing.xl,
    },
    message: { color: palette.text, fontSize: 15, textAlign: 'center' },
  })
