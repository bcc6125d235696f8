import { useState } from 'react'
import { PixelRatio, StyleSheet, View } from 'react-native'
import { type GoogleMap, loadGoogleMap } from '../../platform/googleMap'
import { usePalette } from '../../ui/theme'
import { googlePoint, googleRegion } from './googleRegion'
import type { MeetupRouteMapProps } from './MeetupRouteMap'
import { googleMapStyle } from './mapStyle'
import { zoomForRegion } from './mercator'
import { DestinationMark, PersonMark } from './RouteMarks'
import { DASH_PX } from './routeLayers'
import type { RoutePerson } from './routeLines'
import { useFirstLook } from './useFirstLook'
import { useRouteOverlay, useRouteRegion } from './useRouteOverlay'
import { ASSUMED_WIDTH, useSize } from './useSize'

const MIDDLE = { x: 0.5, y: 0.5 }

export function MeetupRouteMapGoogle(props: MeetupRouteMapProps) {
  const google = loadGoogleMap()
  return google ? <RouteMap google={google} {...props} /> : null
}

function RouteMap({ google, ...props }: MeetupRouteMapProps & { google: GoogleMap }) {
  const { MapView, Marker, Polyline, PROVIDER_GOOGLE } = google
  const { destination, lines, colors = {} } = props
  const { scheme } = usePalette()
  const [size, onLayout] = useSize()
  const region = useRouteRegion(props)
  const [lngDelta, setLngDelta] = useState<number | null>(null)
  const overlay = useRouteOverlay(
    props,
    zoomForRegion(lngDelta ?? region.lngDelta, size.width || ASSUMED_WIDTH),
  )
  const ways = overlay.map(line => ({
    ...line,
    // a line that was drawn before keeps its old dashes and widths
    key: `${line.userId}-${line.dashed ? 'straight' : 'road'}-${line.groupSize}`,
    coordinates: line.coords.map(([lat, lng]) => googlePoint({ lat, lng })),
  }))
  return (
    <View style={styles.box} onLayout={onLayout}>
      {size.width > 0 && size.height > 0 ? (
        <MapView
          provider={PROVIDER_GOOGLE}
          style={styles.map}
          region={googleRegion(region)}
          customMapStyle={googleMapStyle(scheme)}
          userInterfaceStyle={scheme}
          onRegionChangeComplete={({ longitudeDelta }) => setLngDelta(longitudeDelta)}
        >
          {ways.map(({ key, coordinates, color, width }) => (
            <Polyline
              key={`glow-${key}`}
              coordinates={coordinates}
              strokeColor={`${color}59`}
              strokeWidth={3 * width}
              lineCap="round"
              lineJoin="round"
              zIndex={0}
            />
          ))}
          {ways.map(({ key, coordinates, color, width, dashed }, index) => (
            <Polyline
              key={`line-${key}`}
              coordinates={coordinates}
              strokeColor={color}
              strokeWidth={width}
              lineCap={dashed ? 'butt' : 'round'} // round ones turn dashes into dots
              lineJoin="round"
              lineDashPattern={
                dashed ? DASH_PX.map(length => PixelRatio.getPixelSizeForLayoutSize(length)) : undefined
              }
              zIndex={index + 1}
            />
          ))}
          {lines.map(person => (
            <PersonMarker key={person.userId} Marker={Marker} person={person} color={colors[person.userId]} />
          ))}
          <Marker
            coordinate={googlePoint(destination)}
            title={destination.name}
            zIndex={10}
            tracksViewChanges={false}
          >
            <DestinationMark />
          </Marker>
        </MapView>
      ) : null}
    </View>
  )
}

interface PersonMarkerProps {
  Marker: GoogleMap['Marker']
  person: RoutePerson
  color?: string
}

function PersonMarker({ Marker, person, color }: PersonMarkerProps) {
  const isNew = useFirstLook(1500)
  return (
    <Marker
      coordinate={googlePoint(person.position)}
      title={person.name}
      zIndex={person.isMe ? 5 : 4}
      anchor={MIDDLE}
      tracksViewChanges={isNew}
    >
      <PersonMark person={person} color={color} />
    </Marker>
  )
}

const styles = StyleSheet.create({
  box: { borderRadius: 14, flex: 1, overflow: 'hidden' },
  map: { flex: 1 },
})
