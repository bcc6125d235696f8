import type * as Library from 'maplibre-gl'
import {
  createContext,
  useContext,
  useEffect,
  useImperativeHandle,
  useLayoutEffect,
  useRef,
  useState,
} from 'react'
import { createPortal } from 'react-dom'
import { View } from 'react-native'
import { lacks, record, settingsOf } from './hook'
import { once } from './once'
import type {
  CameraProps,
  LayerProps,
  LngLat,
  LngLatBounds,
  MapProps,
  MarkerProps,
  Padding,
  SourceProps,
  VectorMap,
  ViewState,
} from './vectorMap'

/** Draws without the network: the source has one tile, which is empty, and texts take the browser's own fonts. */
const blank = (color: string): Library.StyleSpecification => ({
  version: 8,
  sources: {
    openmaptiles: {
      type: 'vector',
      tiles: ['data:,'],
      maxzoom: 0,
      attribution: 'An empty map, drawn without the network',
    },
  },
  layers: [{ id: 'background', type: 'background', paint: { 'background-color': color } }],
})

/** The map that the app asks for, if the network has it. */
async function styleOf(url: string): Promise<string | Library.StyleSpecification> {
  if (settingsOf('vectorMap').style === 'real') {
    const reply = await fetch(url, { signal: AbortSignal.timeout(STYLE_MS) }).catch(() => null)
    if (reply?.ok) return url
  }
  return blank(/dark/.test(url) ? '#1D2433' : '#ECE9E2')
}

const STYLE_MS = 3000
/** How far from a touch the phone looks for features. */
const HITBOX_PX = 22
const DRAG_PX = 3

interface Drawn {
  map: Library.Map
  pins: PinLayer
  /** Sources and layers can be added. */
  styled: boolean
}
const DrawnMap = createContext<Drawn | null>(null)
const SourceId = createContext<string | undefined>(undefined)

function useDrawn(): Drawn {
  return useContext(DrawnMap)!
}

interface PinLayer {
  element: HTMLElement
  add(element: HTMLElement, lngLat: LngLat): () => void
}

/**
 * Markers that move as one while the map is only dragged: each for itself, as the library moves them, a few hundred
 * take longer than the map.
 */
function createPinLayer(map: Library.Map): PinLayer {
  const element = document.createElement('div')
  Object.assign(element.style, {
    inset: '0',
    pointerEvents: 'none',
    position: 'absolute',
    willChange: 'transform',
  })
  map.getCanvasContainer().append(element)

  const pins = new Map<HTMLElement, LngLat>()
  const viewNow = () => [map.getZoom(), map.getBearing(), map.getPitch()]
  let placedAt = { view: viewNow(), center: map.getCenter(), point: map.project(map.getCenter()) }
  let shift = { x: 0, y: 0 }

  const place = (pin: HTMLElement, lngLat: LngLat) => {
    const { x, y } = map.project(lngLat)
    pin.style.translate = `${Math.round(x - shift.x)}px ${Math.round(y - shift.y)}px`
  }
  const move = () => {
    const view = viewNow()
    const isDragged = view[2] === 0 && view.every((value, index) => value === placedAt.view[index])
    if (isDragged) {
      const { x, y } = map.project(placedAt.center)
      shift = { x: Math.round(x - placedAt.point.x), y: Math.round(y - placedAt.point.y) }
    } else {
      shift = { x: 0, y: 0 }
      placedAt = { view, center: map.getCenter(), point: map.project(map.getCenter()) }
      pins.forEach((lngLat, pin) => {
        place(pin, lngLat)
      })
    }
    element.style.transform = `translate(${shift.x}px, ${shift.y}px)`
  }
  map.on('move', move)
  map.on('resize', () => {
    placedAt.view = [] // the same view lies elsewhere in another box
    move()
  })
  return {
    element,
    add(pin, lngLat) {
      pins.set(pin, lngLat)
      place(pin, lngLat)
      return () => void pins.delete(pin)
    },
  }
}

function viewOf(map: Library.Map): ViewState {
  const [west, south, east, north] = map.getBounds().toArray().flat() as LngLatBounds
  return {
    zoom: map.getZoom(),
    bearing: map.getBearing(),
    pitch: map.getPitch(),
    bounds: [west, south, east, north],
  }
}

function MapView({
  ref,
  mapStyle,
  style,
  children,
  dragPan = true,
  touchZoom = true,
  touchRotate = true,
  touchPitch = true,
  doubleTapZoom = true,
  onDidFinishLoadingMap,
  onRegionDidChange,
}: MapProps) {
  const box = useRef<HTMLDivElement>(null)
  const [drawn, setDrawn] = useState<Drawn | null>(null)
  const tell = useRef({ onDidFinishLoadingMap, onRegionDidChange })
  useEffect(() => {
    tell.current = { onDidFinishLoadingMap, onRegionDidChange }
  })

  useEffect(() => {
    let isHere = true
    let map: Library.Map | undefined
    void Promise.all([import('maplibre-gl'), styleOf(mapStyle)]).then(([library, style]) => {
      if (!isHere || !box.current) return // the box is the first to go when the screen is left
      map = new library.Map({
        container: box.current,
        style,
        attributionControl: false,
        boxZoom: false,
        renderWorldCopies: false,
      })
      map.getCanvas().style.position = 'absolute'
      const shown = { map, pins: createPinLayer(map), styled: false }
      map.on('moveend', () => tell.current.onRegionDidChange?.({ nativeEvent: viewOf(shown.map) }))
      map.once('style.load', () => setDrawn({ ...shown, styled: true }))
      map.once('load', () => tell.current.onDidFinishLoadingMap?.())
      setDrawn(shown)
    })
    return () => {
      isHere = false
      queueMicrotask(() => map?.remove()) // its sources and layers go first
    }
  }, [mapStyle])

  useEffect(() => {
    if (!drawn) return
    const { map } = drawn
    const set = (gesture: { enable(): void; disable(): void }, on: boolean) =>
      on ? gesture.enable() : gesture.disable()
    set(map.dragPan, dragPan)
    set(map.keyboard, dragPan)
    set(map.scrollZoom, touchZoom)
    set(map.touchZoomRotate, touchZoom)
    set(map.dragRotate, touchRotate)
    if (touchRotate) map.touchZoomRotate.enableRotation()
    else map.touchZoomRotate.disableRotation()
    set(map.touchPitch, touchPitch)
    set(map.doubleClickZoom, doubleTapZoom)
    map.getCanvas().tabIndex = dragPan ? 0 : -1
    map.getCanvasContainer().style.touchAction = dragPan ? 'none' : 'auto'
  }, [drawn, dragPan, touchZoom, touchRotate, touchPitch, doubleTapZoom])

  useImperativeHandle(
    ref,
    () => ({
      async showAttribution() {
        record('vectorMap', 'attribution')
        const sources = Object.keys(drawn?.map.getStyle().sources ?? {})
        const owners = sources.map(id => drawn?.map.getSource(id)?.attribution ?? '')
        const { textContent } = new DOMParser().parseFromString(owners.join(' '), 'text/html').body
        alert(`MapLibre ${textContent}`)
      },
      async getViewState() {
        if (!drawn) throw new Error('the map is not there yet')
        return viewOf(drawn.map)
      },
    }),
    [drawn],
  )

  return (
    <View style={style}>
      <div ref={box} style={{ height: '100%', overflow: 'hidden', position: 'relative' }} />
      {drawn &&
        createPortal(<DrawnMap.Provider value={drawn}>{children}</DrawnMap.Provider>, drawn.pins.element)}
    </View>
  )
}

function fitTo(map: Library.Map, bounds: LngLatBounds, padding?: Padding, duration = 0): void {
  map.fitBounds(bounds, { padding, duration, animate: duration > 0, bearing: map.getBearing() })
}

function Camera({ ref, bounds, padding, initialViewState }: CameraProps) {
  const { map } = useDrawn()
  const first = useRef(initialViewState)
  useLayoutEffect(() => {
    if (first.current) fitTo(map, first.current.bounds, first.current.padding)
  }, [map])

  const standing = JSON.stringify(bounds && { bounds, padding })
  useLayoutEffect(() => {
    if (!standing) return
    const stop: { bounds: LngLatBounds; padding?: Padding } = JSON.parse(standing)
    fitTo(map, stop.bounds, stop.padding)
  }, [map, standing])

  useImperativeHandle(
    ref,
    () => ({
      fitBounds: (to, options) => fitTo(map, to, options?.padding, options?.duration),
      easeTo: to => void map.easeTo(to),
      flyTo: to => void map.flyTo(to),
      async setStop(stop) {
        map.easeTo(stop)
      },
    }),
    [map],
  )
  return null
}

function GeoJSONSource(props: SourceProps) {
  return useDrawn().styled ? <Source {...props} /> : null
}

function Source({ ref, id, data, children, cluster, clusterRadius, clusterMaxZoom, onPress }: SourceProps) {
  const { map, pins } = useDrawn()
  const [isAdded, setAdded] = useState(false)
  const first = useRef({ data, cluster, clusterRadius, clusterMaxZoom })
  useEffect(() => {
    map.addSource(id, { type: 'geojson', ...first.current })
    setAdded(true)
    return () => {
      for (const layer of layersOf(map, id)) map.removeLayer(layer)
      map.removeSource(id)
    }
  }, [map, id])
  useEffect(() => {
    if (isAdded) map.getSource<Library.GeoJSONSource>(id)?.setData(data)
  }, [map, id, isAdded, data])

  const press = useRef(onPress)
  useEffect(() => {
    press.current = onPress
  })
  const isPressable = !!onPress
  useEffect(() => {
    if (!isPressable) return
    const pressed = ({ point: { x, y }, originalEvent }: Library.MapMouseEvent) => {
      if (pins.element.contains(originalEvent.target as Node)) return // that was a marker
      const features = map.queryRenderedFeatures(
        [
          [x - HITBOX_PX, y - HITBOX_PX],
          [x + HITBOX_PX, y + HITBOX_PX],
        ],
        { layers: layersOf(map, id) },
      )
      if (features.length > 0) press.current?.({ nativeEvent: { features } })
    }
    map.on('click', pressed)
    return () => void map.off('click', pressed)
  }, [map, pins, id, isPressable])

  useImperativeHandle(
    ref,
    () => ({
      getClusterExpansionZoom: async cluster =>
        map.getSource<Library.GeoJSONSource>(id)!.getClusterExpansionZoom(cluster),
    }),
    [map, id],
  )
  return isAdded ? <SourceId.Provider value={id}>{children}</SourceId.Provider> : null
}

function layersOf(map: Library.Map, source: string): string[] {
  return map.getLayersOrder().filter(layer => map.getLayer(layer)?.source === source)
}

function Layer(props: LayerProps) {
  return useDrawn().styled ? <StyleLayer {...props} /> : null
}

function StyleLayer(props: LayerProps) {
  const { map } = useDrawn()
  const source = useContext(SourceId)
  const spec = { source, ...props } as Library.LayerSpecification
  const { id, paint, layout } = spec
  const first = useRef(spec)
  useEffect(() => {
    map.addLayer(first.current)
    return () => {
      if (map.getLayer(id)) map.removeLayer(id) // else it went with its source
    }
  }, [map, id])
  useEffect(() => {
    for (const [name, value] of Object.entries(paint ?? {})) map.setPaintProperty(id, name, value)
    for (const [name, value] of Object.entries(layout ?? {})) map.setLayoutProperty(id, name, value)
  }, [map, id, paint, layout])
  return null
}

function Marker({ lngLat: [lng, lat], anchor = 'center', zIndex = 0, onPress, children }: MarkerProps) {
  const { pins } = useDrawn()
  const element = useRef<HTMLDivElement>(null)
  const touched = useRef<{ x: number; y: number } | null>(null)
  useLayoutEffect(() => pins.add(element.current!, [lng, lat]), [pins, lng, lat])
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: its content says what it is
    <div
      ref={element}
      style={{
        left: 0,
        pointerEvents: 'auto',
        position: 'absolute',
        top: 0,
        transform: `translate(-50%, ${anchor === 'bottom' ? -100 : -50}%)`,
        zIndex,
      }}
      onPointerDown={event => {
        touched.current = { x: event.clientX, y: event.clientY }
      }}
      onClick={event => {
        const from = touched.current ?? { x: event.clientX, y: event.clientY }
        touched.current = null
        // a map that is dragged takes the marker along under the pointer
        if (Math.hypot(event.clientX - from.x, event.clientY - from.y) <= DRAG_PX) onPress?.()
      }}
      onKeyDown={event => {
        if (event.key !== 'Enter' && event.key !== ' ') return
        event.preventDefault()
        onPress?.()
      }}
    >
      {children}
    </div>
  )
}

const vectorMap: VectorMap = { Map: MapView, Camera, GeoJSONSource, Layer, Marker }

/** A browser may be unable to draw it: on a remote desktop, say, or with hardware acceleration switched off. */
const loadDrawable = once(() => {
  const canvas = document.createElement('canvas')
  return canvas.getContext('webgl2') || canvas.getContext('webgl') ? vectorMap : null
})

export const loadMapLibre = (): VectorMap | null => (lacks('vectorMap') ? null : loadDrawable())
