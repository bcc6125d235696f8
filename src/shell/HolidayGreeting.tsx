import { useEffect, useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { useTranslation } from '../i18n/i18n'
import { messageDuration, useAccessibility, useAnnounce } from '../ui/accessibility'
import { Glyph, type MciName } from '../ui/Glyph'
import { Text } from '../ui/Text'
import { type Palette, spacing, usePalette, useThemedStyles } from '../ui/theme'
import { useHoliday } from './holiday'
import { loadSeen, markSeen } from './seen'

const SHOWN_MS = 10_000
const HEADER_HEIGHT = 64

/** Greets the user on a holiday, once on this phone. */
export function HolidayGreeting() {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const palette = usePalette()
  const { top } = useSafeAreaInsets()
  const { screenReader } = useAccessibility().effective
  const announce = useAnnounce()
  const holiday = useHoliday()
  const [shownKey, setShownKey] = useState<string | null>(null)
  const { key, greeting } = holiday ?? {}

  useEffect(() => {
    if (!key || !greeting) return
    let current = true
    void loadSeen('mevra.holidaySeen').then(seen => {
      if (!current || seen.includes(key)) return
      setShownKey(key)
      void markSeen('mevra.holidaySeen', key)
      announce(greeting)
    })
    return () => {
      current = false
    }
  }, [key, greeting, announce])

  useEffect(() => {
    if (!shownKey) return
    const timer = setTimeout(() => setShownKey(null), messageDuration(SHOWN_MS, screenReader))
    return () => clearTimeout(timer)
  }, [shownKey, screenReader])

  if (!holiday?.greeting || holiday.key !== shownKey) return null
  return (
    <View style={[styles.layer, { paddingTop: top + HEADER_HEIGHT + spacing.sm }]}>
      <View aria-live="polite" style={styles.card}>
        <Glyph mci={holiday.icon as MciName} size={24} color={holiday.color} />
        <Text numberOfLines={2} style={styles.greeting}>
          {holiday.greeting}
        </Text>
        <Pressable
          role="button"
          aria-label={t('holiday.dismissA11y')}
          onPress={() => setShownKey(null)}
          style={styles.close}
        >
          <Glyph name="close" size={20} color={palette.muted} />
        </Pressable>
      </View>
    </View>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    card: {
      alignItems: 'center',
      backgroundColor: palette.surface,
      borderColor: palette.glassBorder,
      borderRadius: 16,
      borderWidth: 1,
      boxShadow: '0 6px 16px rgba(0,0,0,0.35)',
      flexDirection: 'row',
      gap: spacing.sm,
      maxWidth: 520,
      paddingStart: spacing.md,
    },
    close: { alignItems: 'center', height: 44, justifyContent: 'center', width: 44 },
    greeting: {
      color: palette.text,
      flexShrink: 1,
      fontSize: 15,
      fontWeight: '600',
      paddingVertical: spacing.sm,
    },
    layer: {
      ...StyleSheet.absoluteFill,
      alignItems: 'center',
      paddingHorizontal: spacing.md,
      pointerEvents: 'box-none',
    },
  })
