import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { useTranslation } from '../i18n/i18n'
import { formatDistance } from '../location/distanceText'
import { IconText } from '../ui/IconText'
import { Live, useLiveOnceChanged } from '../ui/Live'
import { Text } from '../ui/Text'
import { type Palette, spacing, usePalette, useThemedStyles } from '../ui/theme'
import { RangeSlider, SLIDER_HEIGHT } from './RangeSlider'
import { SLIDER_STEP_M } from './ranges'

export interface NearbyRangeProps {
  /** How far away where an activity leads may be, or its host. */
  variant?: 'destination' | 'host'
  /** Null: there is nothing to choose. */
  topM: number | null
  radiusM: number | null
  /** Whether anybody knows where the user is. */
  hasFix: boolean
  updating?: boolean
  onChange(metres: number): void
  onChangeEnd(metres: number): void
}

export function NearbyRange({
  variant = 'destination',
  topM,
  radiusM,
  hasFix,
  updating = false,
  onChange,
  onChangeEnd,
}: NearbyRangeProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const palette = usePalette()
  const isHost = variant === 'host'
  const statusText = () => {
    if (!hasFix) return t('nearby.range.noFix')
    if (topM === null || radiusM === null) return t('nearby.range.none')
    const top = formatDistance(t, topM)
    if (radiusM < topM) return t('nearby.range.limited', { distance: formatDistance(t, radiusM), top })
    return t(isHost ? 'nearby.range.upToHost' : 'nearby.range.upTo', { distance: top })
  }
  const status = statusText()
  const live = useLiveOnceChanged(status)
  const isKnown = hasFix && topM !== null && radiusM !== null
  // it changes with whatever others open or end, and with each step of the user's: nobody has asked for that
  const tellsFarthest = isKnown && radiusM >= topM
  const isShown = isKnown && topM > SLIDER_STEP_M
  return (
    <View style={isShown ? styles.withSlider : styles.alone}>
      <View style={styles.head}>
        <Text style={styles.label}>
          {t(isHost ? 'nearby.range.labelHost' : 'nearby.range.labelDestination')}
        </Text>
        {updating ? (
          <ActivityIndicator size="small" color={palette.primary} aria-label={t('common.loading')} />
        ) : null}
      </View>
      <Live aria-live={tellsFarthest ? 'off' : live}>
        <IconText icon="location-outline" style={styles.status}>
          {status}
        </IconText>
      </Live>
      {isShown ? (
        <View style={styles.slider}>
          <RangeSlider
            label={t(isHost ? 'nearby.range.sliderA11yHost' : 'nearby.range.sliderA11y')}
            valueText={formatDistance(t, radiusM)}
            topM={topM}
            value={radiusM}
            onChange={onChange}
            onChangeEnd={onChangeEnd}
          />
        </View>
      ) : null}
    </View>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    alone: { paddingBottom: spacing.sm },
    head: { alignItems: 'center', flexDirection: 'row', gap: spacing.sm },
    label: { color: palette.muted, flexShrink: 1, fontSize: 13 },
    slider: { bottom: 0, insetInline: 0, position: 'absolute' },
    status: { color: palette.text, fontSize: 14 },
    withSlider: { paddingBottom: SLIDER_HEIGHT - spacing.sm }, // a finger needs more room than the knob: it may have the line above
  })
