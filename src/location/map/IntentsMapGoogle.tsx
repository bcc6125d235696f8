import { type ComponentRef, memo, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useTranslation } from '../../i18n/i18n'
import { type GoogleMap, loadGoogleMap } from '../../platform/googleMap'
import { usePalette } from '../../ui/theme'
import { ActivityPin, type ActivityPinProps } from './ActivityPin'
import { googlePoint, googleRegion } from './googleRegion'
import type { IntentsMapProps } from './IntentsMap'
import { MAP_EDGE_PADDING, pinTexts } from './intentPins'
import { MapLockLayer } from './MapLockLayer'
import { googleMapStyle } from './mapStyle'
import { nearbyMapView, nearbyPinPoints, pinPoint, pinsKey } from './pinPoint'
import { useFirstLook } from './useFirstLook'
import { useFraming } from './useFraming'
import { useSize } from './useSize'

export function IntentsMapGoogle(props: IntentsMapProps) {
  const google = loadGoogleMap()
  return google ? <PinMap google={google} {...props} /> : null
}

function PinMap({
  google: { MapView, Marker, PROVIDER_GOOGLE },
  searchOrigin,
  intents,
  radiusM,
  myUserId,
  onSelect,
  selectedId = null,
  interactive = false,
  onInteractiveChange,
}: IntentsMapProps & { google: GoogleMap }) {
  const { t } = useTranslation()
  const { scheme } = usePalette()
  const map = useRef<ComponentRef<typeof MapView>>(null)
  const [size, onLayout] = useSize()
  const [isReady, setReady] = useState(false)
  const region = googleRegion(nearbyMapView(intents, searchOrigin, radiusM))

  useFraming(pinsKey(intents, searchOrigin, radiusM), isReady, duration => {
    if (intents.length < 2) return map.current?.animateToRegion(region, duration)
    map.current?.fitToCoordinates(nearbyPinPoints(intents).map(googlePoint), {
      edgePadding: MAP_EDGE_PADDING,
      animated: duration > 0,
    })
  })

  return (
    <View style={styles.box} onLayout={onLayout}>
      {size.width > 0 && size.height > 0 ? (
        <MapView
          ref={map}
          provider={PROVIDER_GOOGLE}
          style={styles.map}
          initialRegion={region}
          customMapStyle={googleMapStyle(scheme)}
          userInterfaceStyle={scheme}
          scrollEnabled={interactive}
          zoomEnabled={interactive}
          rotateEnabled={interactive}
          pitchEnabled={interactive}
          onMapReady={() => setReady(true)}
        >
          {intents.map(intent => {
            const isMine = intent.user_id === myUserId
            const { title, subtitle } = pinTexts(t, intent, isMine)
            const pin = pinPoint(intent)
            return (
              <PinMarker
                key={intent.id}
                Marker={Marker}
                id={intent.id}
                {...pin}
                activityType={intent.activity_type}
                isMine={isMine}
                selected={intent.id === selectedId}
                title={title}
                description={pin.atDestination ? `🏁 ${intent.destination_name} · ${subtitle}` : subtitle}
                onSelect={onSelect}
              />
            )
          })}
        </MapView>
      ) : null}
      <MapLockLayer
        interactive={interactive}
        onUnlock={() => onInteractiveChange(true)}
        onLock={() => onInteractiveChange(false)}
      />
    </View>
  )
}

interface PinMarkerProps extends ActivityPinProps {
  Marker: GoogleMap['Marker']
  id: string
  lat: number
  lng: number
  title: string
  description: string
  onSelect(activityId: string): void
}

const PinMarker = memo(function PinMarker({
  Marker,
  id,
  lat,
  lng,
  title,
  description,
  onSelect,
  ...pin
}: PinMarkerProps) {
  const isNew = useFirstLook(500, String(pin.selected))
  return (
    <Marker
      coordinate={{ latitude: lat, longitude: lng }}
      title={title}
      description={description}
      zIndex={pin.selected ? 4 : pin.isMine ? 2 : 1}
      tracksViewChanges={isNew}
      onPress={() => onSelect(id)}
    >
      <ActivityPin {...pin} />
    </Marker>
  )
})

const styles = StyleSheet.create({
  box: { borderRadius: 14, height: 240, overflow: 'hidden' },
  map: { flex: 1 },
})
