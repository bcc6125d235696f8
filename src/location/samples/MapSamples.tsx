import { useMemo, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { ACTIVITIES } from '../../ui/activityTypes'
import { Chip } from '../../ui/Chip'
import { Text } from '../../ui/Text'
import { spacing, usePalette } from '../../ui/theme'
import { IntentsMap, type MappedIntent } from '../map/IntentsMap'
import { MeetupRouteMap } from '../map/MeetupRouteMap'
import type { LatLng } from '../map/mercator'
import { routeColors } from '../map/routeColors'
import { routeLines, type Traveller } from '../map/routeLines'

const HARBOUR = { lat: 32.0021, lng: 34.7381 }
const ME = 'me'

/** Around the harbour, always at the same places. */
function madeUpIntents(count: number): MappedIntent[] {
  return Array.from({ length: count }, (_, index) => {
    const turn = index * 2.4 // radians: no two in line
    const awayDeg = 0.004 * Math.sqrt(index + 1)
    return {
      id: `pin-${index}`,
      user_id: index === 1 ? ME : `host-${index}`,
      display_name: index === 0 ? 'Noa' : undefined,
      activity_type: ACTIVITIES[index % ACTIVITIES.length]!,
      lat: HARBOUR.lat + awayDeg * Math.sin(turn),
      lng: HARBOUR.lng + awayDeg * Math.cos(turn),
      ...(index === 2 && {
        destination_name: 'Lake Park',
        destination_lat: 31.9959,
        destination_lng: 34.7492,
      }),
    }
  })
}

const STREET: LatLng[] = Array.from({ length: 9 }, (_, index) => [
  HARBOUR.lat - 0.0008 * (8 - index),
  HARBOUR.lng + 0.0011 * (8 - index) + 0.0004 * Math.sin(index),
])
const ROUTES = { [ME]: STREET.slice(2), noa: STREET, dana: STREET.slice(1) }
const PEOPLE: Traveller[] = [
  { userId: ME, name: 'You', ownName: 'Noa', position: { lat: 31.9965, lng: 34.7462 }, isMe: true },
  { userId: 'noa', name: 'Noa', position: { lat: 31.9951, lng: 34.7481 }, isMe: false },
  { userId: 'dana', name: 'דנה', position: { lat: 31.9949, lng: 34.7462 }, isMe: false },
  { userId: 'omer', name: 'Omer', position: { lat: 32.0049, lng: 34.7452 }, isMe: false, approximate: true },
]
const COLORS = routeColors(PEOPLE.map(({ userId }) => userId))
const LINES = routeLines(HARBOUR, PEOPLE)

const SAMPLES = ['3 pins', '300 pins', 'No pins', 'Routes'] as const

/** For the page of controls: the maps, with people who don't exist. One at a time: each takes a while. */
export function MapSamples() {
  const [shown, setShown] = useState<(typeof SAMPLES)[number] | null>(null)
  return (
    <View style={styles.samples}>
      <View style={styles.row}>
        {SAMPLES.map(name => (
          <Chip key={name} size="sm" label={name} selected={name === shown} onPress={() => setShown(name)} />
        ))}
      </View>
      {shown === 'Routes' ? (
        <MeetupRouteMap
          destination={{ ...HARBOUR, name: 'Harbour Café' }}
          lines={LINES}
          routes={ROUTES}
          colors={COLORS}
          hostId="noa"
        />
      ) : shown ? (
        <PinSample key={shown} count={Number.parseInt(shown, 10) || 0} />
      ) : null}
    </View>
  )
}

function PinSample({ count }: { count: number }) {
  const intents = useMemo(() => madeUpIntents(count), [count])
  const [selected, setSelected] = useState<string | null>(null)
  const [interactive, setInteractive] = useState(false)
  return (
    <>
      <IntentsMap
        searchOrigin={HARBOUR}
        intents={intents}
        radiusM={2000}
        myUserId={ME}
        onSelect={setSelected}
        selectedId={selected}
        interactive={interactive}
        onInteractiveChange={setInteractive}
        myPosition={HARBOUR}
      />
      <Text style={{ color: usePalette().text }}>{`Selected: ${selected ?? 'nothing'}`}</Text>
    </>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.sm },
  samples: { gap: spacing.md },
})
