import {
  type ComponentType,
  type ReactElement,
  type ReactNode,
  type Ref,
  useImperativeHandle,
  useRef,
} from 'react'
import type { StyleProp, ViewStyle } from 'react-native'
import { hasNative } from './native'
import { once } from './once'

export type LngLat = [lng: number, lat: number]
export type LngLatBounds = [west: number, south: number, east: number, north: number]
export interface Padding {
  top: number
  right: number
  bottom: number
  left: number
}
/** Zoom counts on tiles of 512 pixels. */
export interface ViewState {
  zoom: number
  bearing: number
  pitch: number
  bounds: LngLatBounds
}

/** Both reject as long as there is no map, and once it has gone. */
export interface MapHandle {
  showAttribution(): Promise<void>
  getViewState(): Promise<ViewState>
}
export interface MapProps {
  ref?: Ref<MapHandle>
  /** The address of the style. It stays: draw another map for another style. */
  mapStyle: string
  style?: StyleProp<ViewStyle>
  children?: ReactNode
  dragPan?: boolean
  touchZoom?: boolean
  touchRotate?: boolean
  touchPitch?: boolean
  doubleTapZoom?: boolean
  doubleTapHoldZoom?: boolean
  logo?: boolean
  compass?: boolean
  attribution?: boolean
  onDidFinishLoadingMap?(): void
  /** Once the view has settled. */
  onRegionDidChange?(event: { nativeEvent: ViewState }): void
}

interface Move {
  zoom?: number
  duration?: number
}
/** Moves that the map can't make are left out. */
export interface CameraHandle {
  fitBounds(bounds: LngLatBounds, options?: { padding?: Padding; duration?: number }): void
  easeTo(to: Move & { center: LngLat }): void
  flyTo(to: Move & { center: LngLat }): void
  setStop(stop: Move & { pitch?: number; bearing?: number }): Promise<void>
}
export interface CameraProps {
  ref?: Ref<CameraHandle>
  /** The camera fits them again whenever they change. */
  bounds?: LngLatBounds
  padding?: Padding
  initialViewState?: { bounds: LngLatBounds; padding?: Padding }
}

export interface SourceHandle {
  getClusterExpansionZoom(clusterId: number): Promise<number>
}
export interface SourceProps {
  ref?: Ref<SourceHandle>
  id: string
  data: GeoJSON.Feature | GeoJSON.FeatureCollection
  /** Its layers, and nothing between them and it. */
  children?: ReactNode
  cluster?: boolean
  clusterRadius?: number
  clusterMaxZoom?: number
  onPress?(event: { nativeEvent: { features: GeoJSON.Feature[] } }): void
}
export type LayerProps = import('@maplibre/maplibre-react-native').LayerProps
export type Expression = import('maplibre-gl').ExpressionSpecification

export interface MarkerProps {
  id: string
  lngLat: LngLat
  anchor?: 'center' | 'bottom'
  /** The higher, the nearer to the viewer; 0 where it is left out. */
  zIndex?: number
  /** Where several lie under the finger, the phone takes the first of the children. */
  onPress?(): void
  /** What it draws beyond its own box may be cut off. */
  children: ReactElement
}

export interface VectorMap {
  Map: ComponentType<MapProps>
  Camera: ComponentType<CameraProps>
  GeoJSONSource: ComponentType<SourceProps>
  Layer: ComponentType<LayerProps>
  Marker: ComponentType<MarkerProps>
}

type Package = typeof import('@maplibre/maplibre-react-native')
type Stop = import('@maplibre/maplibre-react-native').CameraStop

/** Asked before it has a map, the package's view ends the app. */
function createMap(maps: Package) {
  const Native = maps.Map
  return function VectorMapView({ ref, onDidFinishLoadingMap, onRegionDidChange, ...props }: MapProps) {
    const map = useRef<import('@maplibre/maplibre-react-native').MapRef>(null)
    const hasMap = useRef(false)
    useImperativeHandle(ref, () => {
      const view = async () => {
        if (!map.current || !hasMap.current) throw new Error('there is no map yet')
        return map.current
      }
      return {
        showAttribution: async () => (await view()).showAttribution(),
        getViewState: async () => (await view()).getViewState(),
      }
    }, [])
    return (
      <Native
        ref={map}
        dragPan // told nothing, it leaves each drag to a page that scrolls around it
        {...props}
        onDidFinishLoadingMap={() => {
          hasMap.current = true
          onDidFinishLoadingMap?.()
        }}
        onRegionDidChange={event => {
          hasMap.current = true
          onRegionDidChange?.(event)
        }}
      />
    )
  }
}

/** The package's camera jumps where no easing is named, and throws or rejects once its view is gone. */
function createCamera({ Camera: Native }: Package) {
  return function Camera({ ref, ...props }: CameraProps) {
    const camera = useRef<import('@maplibre/maplibre-react-native').CameraRef>(null)
    useImperativeHandle(ref, () => {
      const setStop = async (stop: Stop) => camera.current?.setStop({ easing: 'ease', ...stop })
      const move = (stop: Stop) => void setStop(stop).catch(() => undefined)
      return {
        fitBounds: (bounds, options) => move({ duration: 0, ...options, bounds }),
        easeTo: move,
        flyTo: to => move({ ...to, easing: 'fly' }),
        setStop,
      }
    }, [])
    return <Native ref={camera} {...props} />
  }
}

/**
 * Markers are stacked by when they came to the map, not by their order among the children. Only as `static` do they
 * stay where they are there: sorted by height, half of them would leave the map and come anew with each change.
 */
function createMarker({ Marker: Native }: Package) {
  return function Marker({ zIndex = 0, ...props }: MarkerProps) {
    return <Native {...props} style={{ position: 'static', zIndex }} />
  }
}

/** Null: this build has no vector map. */
export const loadMapLibre = once<VectorMap>(() => {
  if (!hasNative('MLRNMapViewModule')) return null
  const maps = require('@maplibre/maplibre-react-native') as Package
  return {
    Map: createMap(maps),
    Camera: createCamera(maps),
    GeoJSONSource: maps.GeoJSONSource as VectorMap['GeoJSONSource'],
    Layer: maps.Layer,
    Marker: createMarker(maps),
  }
})
