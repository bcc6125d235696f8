import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useTranslation } from '../../i18n/i18n'
import type { RoutePerson } from '../../location/map/routeLines'
import { DEFAULT_TRAVEL_MODE, TRAVEL_MODE_ICON } from '../../location/travel/travelModes'
import type { MemberRoutes } from '../../location/travel/useDrivingRoutes'
import type { TravelModes } from '../../location/travel/useTravelModes'
import type { Id, Iso } from '../../services/records/common'
import { Avatar } from '../../ui/Avatar'
import { Glyph } from '../../ui/Glyph'
import { IconText } from '../../ui/IconText'
import { inAppDirection } from '../../ui/isolated'
import { Text } from '../../ui/Text'
import { TextButton } from '../../ui/TextButton'
import { type Palette, spacing, useThemedStyles } from '../../ui/theme'
import { type MeetupPerson, statusText } from './meetupTexts'

const FOLDED = 4

export interface MeetupLegendProps {
  people: MeetupPerson[]
  colors: Record<Id, string>
  modes: TravelModes
  arrivals: Readonly<Record<Id, Iso>>
  /** Who has found somebody. */
  met?: Record<Id, boolean>
  hasTarget: boolean
  routes: MemberRoutes
  lines: RoutePerson[]
}

/** Whose colour is whose on the map, and how far everybody is. */
export function MeetupLegend({
  people,
  colors,
  modes,
  arrivals,
  met = {},
  hasTarget,
  routes,
  lines,
}: MeetupLegendProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const [isUnfolded, setUnfolded] = useState(false)
  return (
    <View style={styles.legend}>
      <View role="list" style={styles.legend}>
        {(isUnfolded ? people : people.slice(0, FOLDED)).map(({ id, name, ownName, isMe, avatarUrl }) => {
          const line = lines.find(({ userId }) => userId === id)
          const status = statusText(t, { arrivedAt: arrivals[id], hasTarget, route: routes[id], line })
          return (
            <View key={id} role="listitem" style={styles.row}>
              <View style={[styles.ring, { borderColor: colors[id] }, line?.approximate && styles.faded]}>
                <Avatar uri={avatarUrl} name={ownName} size={30} />
              </View>
              <View style={[styles.bar, { backgroundColor: colors[id] }]} />
              <Glyph
                mci={TRAVEL_MODE_ICON[modes[id] ?? DEFAULT_TRAVEL_MODE]}
                size={18}
                style={styles.muted}
              />
              <View style={styles.words}>
                <View style={styles.who}>
                  <Text style={[styles.name, isMe && styles.me]}>{inAppDirection(name)}</Text>
                  {met[id] ? (
                    <IconText mci="account-multiple-check" style={styles.together}>
                      {t('meetMap.together')}
                    </IconText>
                  ) : null}
                </View>
                {status ? (
                  <Text style={[styles.status, id in arrivals && styles.arrived]}>{status}</Text>
                ) : null}
              </View>
            </View>
          )
        })}
      </View>
      {people.length > FOLDED ? (
        <TextButton
          label={isUnfolded ? t('meetupMap.showLess') : t('meetupMap.showAll', { count: people.length })}
          onPress={() => setUnfolded(!isUnfolded)}
        />
      ) : null}
    </View>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    arrived: { color: palette.success },
    bar: { borderRadius: 2, height: 4, width: 18 },
    faded: { opacity: 0.55 },
    legend: { gap: spacing.sm },
    me: { fontWeight: '700' },
    muted: { color: palette.muted },
    name: { color: palette.text, flexShrink: 1, fontSize: 15 },
    ring: { borderRadius: 19, borderWidth: 3, padding: 1 },
    row: { alignItems: 'center', flexDirection: 'row', gap: spacing.sm },
    status: { color: palette.muted, fontSize: 13 },
    together: { color: palette.success, fontSize: 12, fontWeight: '600' },
    who: { alignItems: 'center', columnGap: spacing.sm, flexDirection: 'row', flexWrap: 'wrap' },
    words: { flex: 1 },
  })
