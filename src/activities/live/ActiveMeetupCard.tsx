import { useMemo } from 'react'
import { StyleSheet, View } from 'react-native'
import { useTranslation } from '../../i18n/i18n'
import { MeetupRouteMap } from '../../location/map/MeetupRouteMap'
import { routeColors } from '../../location/map/routeColors'
import { routeLines, type Traveller } from '../../location/map/routeLines'
import { turnOnLocation } from '../../location/permission'
import { useLocationName } from '../../location/placeNames'
import { NavigateButtons } from '../../location/travel/NavigateButtons'
import { TravelModePicker } from '../../location/travel/TravelModePicker'
import { DEFAULT_TRAVEL_MODE } from '../../location/travel/travelModes'
import { useDrivingRoutes } from '../../location/travel/useDrivingRoutes'
import { useTravelModes } from '../../location/travel/useTravelModes'
import { useLocationAllowed } from '../../location/useLocationAllowed'
import { detailsBelowTitle } from '../../nearby/kinds/details'
import type { Id } from '../../services/records/common'
import type { MyActivity } from '../../services/records/myActivities'
import { ActivityIcon } from '../../ui/ActivityIcon'
import { activityTitle } from '../../ui/activityTypes'
import { Button } from '../../ui/Button'
import { Card } from '../../ui/Card'
import { Text } from '../../ui/Text'
import { type Palette, spacing, useThemedStyles } from '../../ui/theme'
import { MeetCheck } from './MeetCheck'
import { MeetupLegend } from './MeetupLegend'
import { MeetupPeople } from './MeetupPeople'
import type { Locations } from './meetupRoom'
import { type MeetupPerson, peopleOf, targetOf } from './meetupTexts'
import { useMeetupRoom } from './useMeetupRoom'

const NOBODY: Traveller[] = []

export interface ActiveMeetupCardProps {
  activity: MyActivity
  myUserId: Id
  /** Before another screen opens, which would lie below this one. */
  onLeave(): void
}

/** Who is in the meetup, who has arrived, and where the others are on their way. */
export function ActiveMeetupCard({ activity, myUserId, onLeave }: ActiveMeetupCardProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const { me, locations, arrivals, meet, sharingIssue, bluetooth, confirmByBluetooth } = useMeetupRoom(
    activity.id,
  )
  const people = useMemo(() => peopleOf(t, activity, myUserId), [t, activity, myUserId])
  const target = useMemo(() => targetOf(t, activity), [t, activity])
  const colors = useMemo(() => routeColors(people.map(({ id }) => id)), [people])
  const travellers = useMemo(
    () => (target ? people.flatMap(person => travellerOf(person, me, locations)) : NOBODY),
    [people, target, me, locations],
  )
  const lines = useMemo(() => (target ? routeLines(target, travellers) : []), [target, travellers])

  const { modes, setMine } = useTravelModes(activity.id, myUserId)
  const myMode = modes[myUserId] ?? DEFAULT_TRAVEL_MODE
  const routes = useDrivingRoutes(activity.id, travellers, modes, target)
  const roads = useMemo(
    () => Object.fromEntries(Object.entries(routes).map(([id, { coordinates }]) => [id, coordinates])),
    [routes],
  )
  const myPlace = useLocationName(me)
  const isAllowed = useLocationAllowed()

  const details = detailsBelowTitle(activity)
  return (
    <Card style={styles.card}>
      <View style={styles.top}>
        <ActivityIcon activityType={activity.activity_type} size={32} />
        <Text role="heading" style={styles.title}>
          {activityTitle(t, activity)}
        </Text>
      </View>
      {details ? <Text style={styles.text}>{details}</Text> : null}
      <MeetupPeople people={people} colors={colors} arrivals={arrivals} />
      <MeetCheck meet={meet} bluetooth={bluetooth} onConfirm={confirmByBluetooth} />
      <View style={styles.facts}>
        {isAllowed === false ? (
          <Button icon="location-outline" label={t('nearby.turnOnLocation')} onPress={turnOnLocation} />
        ) : (
          <Fact label={t('meetupMap.myLocation')} value={myPlace ?? t('meetupMap.locating')} />
        )}
        {sharingIssue ? (
          <Text role="alert" style={styles.issue}>
            {t(
              sharingIssue === 'mock_location_refused'
                ? 'meetupMap.mockLocation'
                : 'meetupMap.implausibleLocation',
            )}
          </Text>
        ) : null}
        {target ? <Fact label={t('meetupMap.destinationLabel')} value={target.name} /> : null}
      </View>
      {target ? (
        <>
          <MeetupRouteMap
            destination={target}
            lines={lines}
            routes={roads}
            colors={colors}
            hostId={activity.owner.id}
          />
          <Text style={styles.note}>{t('meetupMap.foregroundOnly')}</Text>
          <TravelModePicker label={t('travel.changeLabel')} value={myMode} onChange={setMine} />
          <NavigateButtons target={target} mode={myMode} onLeave={onLeave} />
        </>
      ) : null}
      <MeetupLegend
        people={people}
        colors={colors}
        modes={modes}
        arrivals={arrivals}
        met={meet?.met}
        hasTarget={target !== null}
        routes={routes}
        lines={lines}
      />
      <Text style={styles.note}>{t('meetupMap.sharing')}</Text>
    </Card>
  )
}

/** The user is where this phone is, whatever the server says. */
function travellerOf(
  { id, ...person }: MeetupPerson,
  me: Traveller['position'] | null,
  locations: Locations,
): Traveller[] {
  const who = { userId: id, ...person }
  if (person.isMe) return me ? [{ ...who, position: me }] : []
  const location = locations[id]
  if (!location) return []
  const { lat, lng, approximate = false } = location
  return [{ ...who, position: { lat, lng }, approximate }]
}

function Fact({ label, value }: { label: string; value: string }) {
  const styles = useThemedStyles(makeStyles)
  return (
    <Text style={styles.text}>
      <Text style={styles.label}>{label}</Text> {value}
    </Text>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    card: { gap: spacing.md },
    facts: { gap: spacing.sm },
    issue: { color: palette.danger, fontSize: 14, lineHeight: 20 },
    label: { color: palette.text, fontSize: 15, fontWeight: '700' },
    note: { color: palette.muted, fontSize: 13, lineHeight: 18 },
    text: { color: palette.text, fontSize: 15, lineHeight: 21 },
    title: { color: palette.text, flexShrink: 1, fontSize: 18, fontWeight: '700' }, // beside the icon, also in other letters
    top: { alignItems: 'center', flexDirection: 'row', gap: spacing.sm },
  })
