import { useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import type { MapHandle, VectorMap } from '../../platform/vectorMap'
import { nativeDir, usePalette, webLtr } from '../../ui/theme'
import { MapAttributionButton } from './MapAttributionButton'
import type { MeetupRouteMapProps } from './MeetupRouteMap'
import { mapStyleUrl } from './mapStyle'
import { webZoomFromMapLibre, zoomForRegion } from './mercator'
import { PulseRing } from './PulseRing'
import { DestinationMark, PersonMark } from './RouteMarks'
import { fitPadding, viewToLngLatBounds } from './region'
import { lineFeature, routeLayers } from './routeLayers'
import { useRouteOverlay, useRouteRegion } from './useRouteOverlay'
import { ASSUMED_WIDTH, useSize } from './useSize'

const PADDING = { top: 36, right: 36, bottom: 36, left: 36 }

export function MeetupRouteMapLibre({ ml, ...props }: MeetupRouteMapProps & { ml: VectorMap }) {
  const { destination, lines, colors = {}, hostId } = props
  const palette = usePalette()
  const map = useRef<MapHandle>(null)
  const [size, onLayout] = useSize()
  const [restsAt, setRestsAt] = useState<number | null>(null)
  const region = useRouteRegion(props)
  const zoom =
    restsAt === null
      ? zoomForRegion(region.lngDelta, size.width || ASSUMED_WIDTH)
      : webZoomFromMapLibre(restsAt)
  const overlay = useRouteOverlay(props, zoom)

  return (
    <View {...webLtr} style={[styles.box, nativeDir('ltr')]} onLayout={onLayout}>
      {size.width > 0 && size.height > 0 ? (
        <ml.Map
          ref={map}
          mapStyle={mapStyleUrl(palette.scheme)}
          style={styles.map}
          logo={false}
          compass={false}
          attribution={false}
          onRegionDidChange={({ nativeEvent }) => setRestsAt(nativeEvent.zoom)}
        >
          <ml.Camera
            key={size.height} // it looks anew once the phone is turned
            bounds={viewToLngLatBounds(region)}
            padding={fitPadding(PADDING, size)}
          />
          {overlay.map(line => {
            const id = `route-${line.userId}-${line.dashed ? 'straight' : 'road'}`
            return (
              // lines that come together or part lie on top of those that stay
              <ml.GeoJSONSource key={`${id} ${line.groupSize}`} id={id} data={lineFeature(line.coords)}>
                {routeLayers(id, line).map(layer => (
                  <ml.Layer key={layer.id} {...layer} />
                ))}
              </ml.GeoJSONSource>
            )
          })}
          {lines.map(person => (
            <ml.Marker
              key={person.userId}
              id={`who-${person.userId}`}
              lngLat={[person.position.lng, person.position.lat]}
              anchor="center"
            >
              <View style={styles.person}>
                {person.approximate ? null : (
                  <PulseRing size={44} color={person.userId === hostId ? palette.glow : palette.live} />
                )}
                <PersonMark person={person} color={colors[person.userId]} />
              </View>
            </ml.Marker>
          ))}
          <ml.Marker
            id="destination"
            lngLat={[destination.lng, destination.lat]}
            anchor="bottom"
            zIndex={1} // over whoever comes to the map later
          >
            <View accessible role="img" aria-label={destination.name} style={styles.destination}>
              <DestinationMark />
            </View>
          </ml.Marker>
        </ml.Map>
      ) : null}
      <MapAttributionButton mapRef={map} />
    </View>
  )
}

const styles = StyleSheet.create({
  box: { borderRadius: 14, flex: 1, overflow: 'hidden' },
  destination: { paddingHorizontal: 12, paddingTop: 12 }, // for its glow: beyond this box it would be cut off
  map: { flex: 1 },
  person: { alignItems: 'center', height: 72, justifyContent: 'center', width: 72 }, // as far as a pulse spreads
})
