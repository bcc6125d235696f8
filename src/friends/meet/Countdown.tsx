import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useTranslation } from '../../i18n/i18n'
import { Text } from '../../ui/Text'
import { nativeDir, type Palette, usePalette, useThemedStyles, webLtr } from '../../ui/theme'
import { useNow } from '../../ui/useNow'
import { countdown, litSegments, UNDO_MS } from './bumpRules'

const CLOCK_MS = 100
const SIZE = 120
const RADIUS = 52
const DOT = 10
/** From the top on, as a clock goes. */
const DOTS = Array.from({ length: 20 }, (_, place) => {
  const angle = (place / 20) * 2 * Math.PI - Math.PI / 2
  return {
    left: SIZE / 2 + RADIUS * Math.cos(angle) - DOT / 2,
    top: SIZE / 2 + RADIUS * Math.sin(angle) - DOT / 2,
  }
})

/** The time in which a connection can still be called off. */
export function Countdown({ onEnd }: { onEnd(): void }) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const palette = usePalette()
  const [now] = useNow(CLOCK_MS)
  const [start] = useState(now)
  const { secondsLeft, fraction, done } = countdown(start, now)
  useEffect(() => {
    if (done) onEnd()
  }, [done, onEnd])

  const seconds = UNDO_MS / 1000
  const lit = litSegments(fraction, DOTS.length)
  return (
    <>
      <View
        role="progressbar"
        aria-label={t('handshake.connecting')}
        aria-valuemin={0}
        aria-valuemax={seconds}
        aria-valuenow={seconds - secondsLeft}
        {...webLtr}
        style={[styles.ring, nativeDir('ltr')]}
      >
        {DOTS.map((place, dot) => (
          <View
            key={dot}
            style={[styles.dot, place, { backgroundColor: dot < lit ? palette.primary : palette.border }]}
          />
        ))}
        <Text allowFontScaling={false} style={{ color: palette.text, fontSize: 44, fontWeight: '700' }}>
          {secondsLeft}
        </Text>
      </View>
      <Text style={styles.text}>{t('handshake.connecting')}</Text>
    </>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    dot: { borderRadius: DOT / 2, height: DOT, position: 'absolute', width: DOT },
    ring: { alignItems: 'center', alignSelf: 'center', height: SIZE, justifyContent: 'center', width: SIZE },
    text: { color: palette.text, fontSize: 16, textAlign: 'center' },
  })
