import { useCallback, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { type Translate, useTranslation } from '../i18n/i18n'
import { api } from '../services/api'
import type { ParticipationStats } from '../services/records/profile'
import { Card } from '../ui/Card'
import { Glyph, type IconName } from '../ui/Glyph'
import { IconText } from '../ui/IconText'
import { Text } from '../ui/Text'
import { type Palette, spacing, textStart, usePalette, useThemedStyles } from '../ui/theme'
import { useFresh } from '../ui/useFresh'
import { useRuns } from '../ui/useRuns'
import { type StatTile, statTiles } from './statTiles'

const BADGE_ICONS: Record<ParticipationStats['badges'][number], IconName> = {
  punctual: 'time-outline',
  host: 'flag-outline',
  social: 'people-outline',
  connector: 'share-social-outline',
  active: 'flash-outline',
}

export interface ProfileStatsProps {
  /** Absent: the user's own, which are fetched. */
  stats?: ParticipationStats
  compact?: boolean
}

/** How somebody takes part. Draws nothing until it is known. */
export function ProfileStats({ stats, compact = false }: ProfileStatsProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const palette = usePalette()
  const begin = useRuns()
  const [own, setOwn] = useState<ParticipationStats | null>(null)
  const isOwn = stats === undefined
  useFresh(
    useCallback(() => {
      if (!isOwn) return
      const isNewest = begin()
      api.profileStats().then(
        reply => {
          if (isNewest()) setOwn(reply)
        },
        () => undefined, // the profile does without
      )
    }, [begin, isOwn]),
  )

  const shown = stats ?? own
  if (!shown) return null
  const badges = shown.badges.filter(badge => Object.hasOwn(BADGE_ICONS, badge)) // a newer server has more
  return (
    <Card style={compact ? styles.compact : styles.roomy}>
      {compact ? null : (
        <Text role="heading" style={styles.title}>
          {t('profileStats.title')}
        </Text>
      )}
      <View style={styles.grid}>
        {statTiles(shown).map(tile => (
          <Tile key={tile.key} tile={tile} />
        ))}
      </View>
      {badges.length > 0 ? (
        <View style={styles.badges}>
          {badges.map(badge => (
            <IconText
              key={badge}
              icon={BADGE_ICONS[badge]}
              iconColor={palette.primary}
              style={styles.badgeText}
              containerStyle={styles.badge}
            >
              {t(`profileStats.badge.${badge}`)}
            </IconText>
          ))}
        </View>
      ) : null}
    </Card>
  )
}

function subText(t: Translate, sub: StatTile['sub']): string {
  if (!sub) return ''
  return sub.key === 'punctualityNew'
    ? t('profileStats.punctualityNew')
    : t(`profileStats.${sub.key}`, { count: sub.value })
}

function Tile({ tile }: { tile: StatTile }) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const palette = usePalette()
  const label = t(`profileStats.${tile.key}`, { count: tile.value })
  const sub = subText(t, tile.sub)
  return (
    <View accessible role="group" aria-label={`${tile.display} ${label}. ${sub}`.trim()} style={styles.tile}>
      <Glyph name={tile.icon} size={20} color={palette.primary} />
      <Text style={styles.display}>{tile.display}</Text>
      <Text style={styles.label}>{label}</Text>
      {sub ? <Text style={styles.sub}>{sub}</Text> : null}
    </View>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    badge: {
      borderColor: palette.primary,
      borderRadius: 999,
      borderWidth: 1,
      paddingHorizontal: spacing.sm + 4,
      paddingVertical: spacing.xs,
    },
    badges: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.sm },
    badgeText: { color: palette.text, fontSize: 14 },
    compact: { padding: spacing.sm },
    display: { color: palette.text, fontSize: 22, fontWeight: '700', writingDirection: 'ltr' },
    grid: { flexDirection: 'row', flexWrap: 'wrap', rowGap: spacing.md },
    label: { color: palette.text, fontSize: 14, textAlign: 'center' },
    sub: { color: palette.muted, fontSize: 13, textAlign: 'center' },
    tile: { alignItems: 'center', gap: 2, paddingHorizontal: spacing.xs, width: '50%' },
    roomy: { gap: spacing.md },
    title: { color: palette.text, fontSize: 17, fontWeight: '600', textAlign: textStart },
  })
