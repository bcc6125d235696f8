import { useRouter } from 'expo-router'
import { Pressable, StyleSheet } from 'react-native'
import { useTranslation } from '../i18n/i18n'
import { openAppSettings } from '../platform/links'
import type { Point } from '../services/records/common'
import { activityTitle } from '../ui/activityTypes'
import { Button } from '../ui/Button'
import { Card } from '../ui/Card'
import { openRoute } from '../ui/openRoute'
import { Text } from '../ui/Text'
import { type Palette, spacing, useThemedStyles } from '../ui/theme'
import { PulsingIcon } from './PulsingIcon'
import { RANGE_CAP_M } from './ranges'
import { useWishDemand } from './wishes/useWishDemand'
import { topDemand } from './wishes/wishRules'

const DEMAND_SHOWN = 2

export interface NearbyEmptyStateProps {
  /** Null: nobody knows where the user is. */
  position: Point | null
  onRetry(): void
}

/** There is nothing to join, so here is what one could open, and for whom. */
export function NearbyEmptyState({ position, onRetry }: NearbyEmptyStateProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const router = useRouter()
  const demand = useWishDemand(position)
  return (
    <Card style={styles.card}>
      <PulsingIcon mci="telescope" size={36} />
      {/* it comes anew with each empty day: more than that would be read aloud each time */}
      <Text role="heading" aria-live="polite" style={styles.title}>
        {t('nearby.emptyState.title')}
      </Text>
      <Text style={styles.text}>
        {position
          ? t('nearby.emptyState.body', { km: Math.round(RANGE_CAP_M / 1000) })
          : t('nearby.emptyState.noLocation')}
      </Text>
      <Text style={[styles.text, styles.hint]}>{t('nearby.emptyState.ownHint')}</Text>
      {position
        ? topDemand(demand, DEMAND_SHOWN).map(({ activity_type, count }) => (
            <Pressable
              key={activity_type}
              role="link"
              onPress={() =>
                openRoute(router, { pathname: '/create', params: { mode: 'open', idea: activity_type } })
              }
              style={styles.demand}
            >
              <Text style={styles.link}>
                {t('wishes.demand', { count, activity: activityTitle(t, { activity_type }) })}
              </Text>
            </Pressable>
          ))
        : null}
      {position ? (
        <Button label={t('nearby.emptyState.create')} onPress={() => openRoute(router, '/create')} />
      ) : (
        <Button
          label={t('nearby.emptyState.openSettings')}
          onPress={() => openAppSettings().catch(() => undefined)}
        />
      )}
      <Button variant="secondary" label={t('nearby.emptyState.retry')} onPress={onRetry} />
    </Card>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    card: { gap: spacing.md },
    demand: { justifyContent: 'center', minHeight: 44 },
    hint: { color: palette.muted, fontSize: 13 },
    link: { color: palette.primary, fontSize: 15, fontWeight: '600', textAlign: 'center' },
    text: { color: palette.text, fontSize: 15, textAlign: 'center' },
    title: { color: palette.text, fontSize: 18, fontWeight: '700', textAlign: 'center' },
  })
