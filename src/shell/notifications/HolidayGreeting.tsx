import { useEffect, useState } from 'react'
import { StyleSheet } from 'react-native'
import { useTranslation } from '../../i18n/i18n'
import { announce } from '../../platform/accessibility'
import { messageDuration, useAccessibility } from '../../ui/accessibility'
import { FloatingCard } from '../../ui/FloatingCard'
import { Glyph, type MciName } from '../../ui/Glyph'
import { Text } from '../../ui/Text'
import { type Palette, spacing, useThemedStyles } from '../../ui/theme'
import { useHoliday } from './holiday'
import { loadSeen, markSeen } from './seen'

const SHOWN_MS = 10_000
const HEADER_HEIGHT = 64

/** Greets the user on a holiday, once on this phone. */
export function HolidayGreeting() {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const { screenReader } = useAccessibility().effective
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
  }, [key, greeting])

  useEffect(() => {
    if (!shownKey) return
    const timer = setTimeout(() => setShownKey(null), messageDuration(SHOWN_MS, screenReader))
    return () => clearTimeout(timer)
  }, [shownKey, screenReader])

  if (!holiday?.greeting || holiday.key !== shownKey) return null
  return (
    <FloatingCard
      below={HEADER_HEIGHT + spacing.sm}
      closeLabel={t('holiday.dismissA11y')}
      onClose={() => setShownKey(null)}
      style={styles.card}
    >
      <Glyph mci={holiday.icon as MciName} size={24} color={holiday.color} />
      <Text numberOfLines={2} style={styles.greeting}>
        {holiday.greeting}
      </Text>
    </FloatingCard>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    card: { gap: spacing.sm, paddingStart: spacing.md },
    greeting: {
      color: palette.text,
      flexShrink: 1,
      fontSize: 15,
      fontWeight: '600',
      paddingVertical: spacing.sm,
    },
  })
