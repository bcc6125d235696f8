import { memo, useEffect, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useTranslation } from '../../i18n/i18n'
import type {
  CameraHandle,
  LngLat,
  MapHandle,
  SourceHandle,
  SourceProps,
  VectorMap,
} from '../../platform/vectorMap'
import { nativeDir, spacing, usePalette, webLtr } from '../../ui/theme'
import { ActivityPin, type ActivityPinProps } from './ActivityPin'
import type { IntentsMapProps } from './IntentsMap'
import { MAP_EDGE_PADDING, pinTexts } from './intentPins'
import { MapAttributionButton } from './MapAttributionButton'
import { MapControls } from './MapControls'
import { MapLockLayer } from './MapLockLayer'
import { buildingsLayer, CLUSTER_MAX_ZOOM, poiLayers } from './mapLayers'
import { mapStyleUrl } from './mapStyle'
import { PoiCard } from './PoiCard'
import { nearbyMapView, pinPoint, pinsKey } from './pinPoint'
import { fitPadding, viewToLngLatBounds } from './region'
import type { CameraTarget } from './tilt'
import { useFraming } from './useFraming'
import { useMapPois } from './useMapPois'
import { useSize } from './useSize'

const LOCATE_ZOOM = 15
/** After a movement, until the map knows where it stands. */
const SETTLE_MS = 150

export function IntentsMapLibre({
  ml,
  searchOrigin,
  intents,
  radiusM,
  myUserId,
  onSelect,
  selectedId = null,
  interactive = false,
  onInteractiveChange,
  myPosition,
}: IntentsMapProps & { ml: VectorMap }) {
  const { t } = useTranslation()
  const palette = usePalette()
  const pois = useMapPois()
  const map = useRef<MapHandle>(null)
  const camera = useRef<CameraHandle>(null)
  const [size, onLayout] = useSize()
  const [isLoaded, setLoaded] = useState(false)

  const bounds = viewToLngLatBounds(nearbyMapView(intents, searchOrigin, radiusM))
  const padding = fitPadding(intents.length >= 2 ? MAP_EDGE_PADDING : undefined, size)
  const framing = `${pinsKey(intents, searchOrigin, radiusM)} ${size.width} ${size.height}`
  useFraming(framing, isLoaded, duration => camera.current?.fitBounds(bounds, { padding, duration }))

  /** Done again once the map has loaded: there may have been none yet, or its first framing has undone it. */
  const pressed = useRef<() => void>(undefined)
  useEffect(() => {
    if (isLoaded) pressed.current?.()
  }, [isLoaded])

  const settling = useRef<ReturnType<typeof setTimeout>>(undefined)
  useEffect(() => () => clearTimeout(settling.current), [])
  const readView = async () => map.current?.getViewState().catch(() => undefined)
  const moveTo = (target: CameraTarget & { bearing?: number }, duration: number) => {
    pressed.current = () => moveTo(target, duration)
    camera.current?.setStop({ ...target, duration }).catch(() => undefined)
    clearTimeout(settling.current)
    settling.current = setTimeout(async () => {
      const view = await readView()
      if (view) pois.onViewChange(view)
    }, duration + SETTLE_MS)
  }
  const toggle3d = async () => {
    const { pitch, zoom } = (await readView()) ?? pois.cam
    if (zoom === 0) {
      pressed.current = toggle3d // the map has not said yet where it stands
      return
    }
    const target = pois.target3d(pitch, zoom)
    moveTo(target, target.pitch > 0 ? 700 : 500)
  }
  const resetNorth = async () => {
    const { zoom } = (await readView()) ?? pois.cam
    moveTo({ ...pois.leave3d(zoom), bearing: 0 }, 400)
  }
  const locate = () => {
    if (!myPosition) return
    const center: LngLat = [myPosition.lng, myPosition.lat]
    const zoom = Math.max(pois.cam.zoom, LOCATE_ZOOM)
    pressed.current = () => camera.current?.flyTo({ center, zoom, duration: 800 })
    pressed.current()
  }

  const markers = intents.map((intent, index) => {
    const isMine = intent.user_id === myUserId
    const selected = intent.id === selectedId
    const { title, subtitle } = pinTexts(t, intent, isMine)
    return (
      <IntentMarker
        key={intent.id}
        Marker={ml.Marker}
        id={intent.id}
        {...pinPoint(intent)}
        // others' activities, then the user's own, and the selected one on top
        zIndex={index + intents.length * (selected ? 2 : isMine ? 1 : 0)}
        activityType={intent.activity_type}
        isMine={isMine}
        selected={selected}
        label={`${title}, ${subtitle}`}
        onSelect={onSelect}
      />
    )
  })
  markers.reverse() // a press takes the first that it hits

  return (
    <View style={styles.column}>
      <View {...webLtr} style={[styles.box, nativeDir('ltr')]} onLayout={onLayout}>
        {size.width > 0 && size.height > 0 ? (
          <ml.Map
            ref={map}
            mapStyle={mapStyleUrl(palette.scheme)}
            style={styles.map}
            dragPan={interactive}
            touchZoom={interactive}
            touchRotate={interactive}
            touchPitch={interactive}
            doubleTapZoom={false}
            doubleTapHoldZoom={false}
            logo={false}
            compass={false}
            attribution={false}
            onDidFinishLoadingMap={() => setLoaded(true)}
            onRegionDidChange={({ nativeEvent }) => pois.onViewChange(nativeEvent)}
          >
            <ml.Camera ref={camera} initialViewState={{ bounds, padding }} />
            <ml.Layer {...buildingsLayer(palette.scheme, pois.buildings3d)} />
            <Pois ml={ml} data={pois.poiData} onPick={pois.setPickedPoi} camera={camera} />
            {markers}
          </ml.Map>
        ) : null}
        <MapLockLayer
          interactive={interactive}
          onUnlock={() => onInteractiveChange(true)}
          onLock={() => onInteractiveChange(false)}
        />
        <MapAttributionButton mapRef={map} />
        {size.width > 0 ? (
          <MapControls
            bearing={pois.cam.bearing}
            pitch={pois.cam.pitch}
            onLocate={myPosition ? locate : undefined}
            onToggle3d={toggle3d}
            onResetNorth={resetNorth}
          />
        ) : null}
      </View>
      {pois.pickedPoi ? <PoiCard poi={pois.pickedPoi} onClose={() => pois.setPickedPoi(null)} /> : null}
    </View>
  )
}

interface PoisProps {
  ml: VectorMap
  data: SourceProps['data']
  onPick: ReturnType<typeof useMapPois>['setPickedPoi']
  camera: { current: CameraHandle | null }
}

function Pois({ ml, data, onPick, camera }: PoisProps) {
  const palette = usePalette()
  const source = useRef<SourceHandle>(null)
  const press: SourceProps['onPress'] = ({ nativeEvent }) => {
    const [feature] = nativeEvent.features
    if (feature?.geometry.type !== 'Point') return
    const center = feature.geometry.coordinates as LngLat
    const { cluster, cluster_id, name, category } = feature.properties ?? {}
    if (!cluster) {
      if (name && category) onPick({ name, category })
      return
    }
    source.current?.getClusterExpansionZoom(cluster_id).then(
      zoom => camera.current?.easeTo({ center, zoom, duration: 400 }),
      () => undefined,
    )
  }
  return (
    <ml.GeoJSONSource
      ref={source}
      id="mevra-pois"
      data={data}
      cluster
      clusterRadius={44}
      clusterMaxZoom={CLUSTER_MAX_ZOOM}
      onPress={press}
    >
      {poiLayers(palette).map(layer => (
        <ml.Layer key={layer.id} {...layer} />
      ))}
    </ml.GeoJSONSource>
  )
}

interface IntentMarkerProps extends ActivityPinProps {
  Marker: VectorMap['Marker']
  id: string
  lat: number
  lng: number
  zIndex: number
  label: string
  onSelect(activityId: string): void
}

/** Drawn anew only for other values: there may be hundreds. */
const IntentMarker = memo(function IntentMarker({
  Marker,
  id,
  lat,
  lng,
  zIndex,
  label,
  onSelect,
  ...pin
}: IntentMarkerProps) {
  const select = () => onSelect(id)
  return (
    <Marker id={id} lngLat={[lng, lat]} anchor="bottom" zIndex={zIndex} onPress={select}>
      <View
        accessible
        role="button"
        tabIndex={0}
        aria-label={label}
        accessibilityActions={[{ name: 'activate' }]}
        onAccessibilityAction={select}
      >
        <ActivityPin {...pin} />
      </View>
    </Marker>
  )
})

const styles = StyleSheet.create({
  box: { borderRadius: 14, height: 240, overflow: 'hidden' },
  column: { gap: spacing.sm },
  map: { flex: 1 },
})
