import { useMemo, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useSession } from '../../account/session'
import { useTranslation } from '../../i18n/i18n'
import type { Id, TravelMode } from '../../services/records/common'
import { Button } from '../../ui/Button'
import { IpAttribution } from '../../ui/IpAttribution'
import { Text } from '../../ui/Text'
import { type Palette, spacing, useThemedStyles } from '../../ui/theme'
import { useGpsLifecycle } from '../gps/GpsLifecycleProvider'
import { etaMinutes } from '../map/routeLines'
import { useLocationName } from '../placeNames'
import type { LocationResult } from '../position'
import { NavigateButtons } from '../travel/NavigateButtons'
import { TravelModePicker } from '../travel/TravelModePicker'
import { DEFAULT_TRAVEL_MODE } from '../travel/travelModes'
import { useDrivingRoutes } from '../travel/useDrivingRoutes'
import { useTravelModes } from '../travel/useTravelModes'

const HARBOUR = { lat: 32.0021, lng: 34.7381 }

/** For the page of controls: where the app takes the user to be, and the ways to a place. */
export function PlaceControls() {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const { session } = useSession()
  const { phase, meetup, distanceM, locate } = useGpsLifecycle()
  const [found, setFound] = useState<LocationResult | null>(null)
  const name = useLocationName(found?.coords)
  const [mode, setMode] = useState<TravelMode>(DEFAULT_TRAVEL_MODE)
  const away = distanceM === null ? '' : `, ${Math.round(distanceM)} m`
  return (
    <View style={styles.place}>
      <Text style={styles.text}>{`GPS: ${phase}${away}`}</Text>
      <Button
        variant="secondary"
        label="Locate"
        onPress={async () => {
          setFound(null)
          setFound(await locate())
        }}
      />
      {found ? <Text style={styles.text}>{`${found.source}: ${found.label ?? name ?? '?'}`}</Text> : null}
      <IpAttribution />
      {session && meetup ? (
        <MeetupWay intentId={meetup.intentId} userId={session.userId} from={found?.coords ?? HARBOUR} />
      ) : null}
      <TravelModePicker label={t('travel.createLabel')} value={mode} onChange={setMode} />
      <TravelModePicker value={mode} onChange={setMode} disabled />
      <NavigateButtons target={HARBOUR} mode={mode} />
    </View>
  )
}

/** Of the meetup that the GPS follows. */
function MeetupWay({ intentId, userId, from }: { intentId: Id; userId: Id; from: typeof HARBOUR }) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const { modes, setMine } = useTravelModes(intentId, userId)
  const people = useMemo(() => [{ userId, position: from }], [userId, from])
  const route = useDrivingRoutes(intentId, people, modes)[userId]
  return (
    <>
      <TravelModePicker
        label={t('travel.changeLabel')}
        value={modes[userId] ?? DEFAULT_TRAVEL_MODE}
        onChange={setMine}
      />
      {route ? (
        <Text style={styles.text}>
          {`${t(`travel.${route.mode}`)}: ${t('travel.minutes', { m: etaMinutes(route.duration_s) })}`}
        </Text>
      ) : null}
    </>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    place: { gap: spacing.md },
    text: { color: palette.text, fontSize: 15 },
  })
