import { useCallback, useEffect, useMemo, useRef, useState } from 'react'
import { currentLanguage, useTranslation } from '../../i18n/i18n'
import type { ViewState } from '../../platform/vectorMap'
import { placesApi } from '../../services/api'
import type { MapPoi } from '../../services/records/places'
import { onComeback } from '../../ui/comeback'
import { POI_CATEGORIES, POI_MIN_ZOOM, poiBoxParam, poisToGeoJSON } from './pois'
import { flatTarget, isTilted, tiltTarget } from './tilt'

const VIEW_DEBOUNCE_MS = 400

export type PickedPoi = Pick<MapPoi, 'name' | 'category'>

/** What a map shows besides its pins: points of interest where one looks, and buildings when it is tilted. */
export function useMapPois() {
  useTranslation() // the names come in the app's language, which may change
  const language = currentLanguage()
  const [cam, setCam] = useState({ zoom: 0, bearing: 0, pitch: 0 })
  const [box, setBox] = useState<string | null>(null)
  const [pois, setPois] = useState<MapPoi[]>([])
  const [pickedPoi, setPickedPoi] = useState<PickedPoi | null>(null)
  const [is3d, set3d] = useState(false)
  const zoomBefore = useRef<number | null>(null)

  const settling = useRef<ReturnType<typeof setTimeout>>(undefined)
  useEffect(() => () => clearTimeout(settling.current), [])
  const onViewChange = useCallback(({ zoom, bearing, pitch, bounds }: ViewState) => {
    setCam(now =>
      now.zoom === zoom && now.bearing === bearing && now.pitch === pitch ? now : { zoom, bearing, pitch },
    )
    clearTimeout(settling.current)
    settling.current = setTimeout(() => setBox(poiBoxParam(bounds)), VIEW_DEBOUNCE_MS)
  }, [])

  const wanted = cam.zoom >= POI_MIN_ZOOM ? box : null
  useEffect(() => {
    if (!wanted) return
    let isWanted = true
    const ask = () =>
      placesApi.pois(wanted, POI_CATEGORIES.join(), language).then(
        reply => {
          if (isWanted) setPois(reply.pois)
          isWanted = false
        },
        () => undefined, // the old points are better than none
      )
    void ask()
    const stop = onComeback(() => {
      if (isWanted) void ask() // there may have been no connection
    })
    return () => {
      isWanted = false
      stop()
    }
  }, [wanted, language])
  const isShown = wanted !== null
  const poiData = useMemo(() => poisToGeoJSON(isShown ? pois : []), [isShown, pois])

  const leave3d = (zoom: number) => {
    const target = flatTarget(zoomBefore.current, zoom)
    zoomBefore.current = null
    set3d(false)
    return target
  }
  return {
    cam,
    onViewChange,
    poiData,
    pickedPoi,
    setPickedPoi,
    buildings3d: is3d || isTilted(cam.pitch),
    leave3d,
    /** Where the 3D switch leads from such a view. */
    target3d(pitch: number, zoom: number) {
      if (isTilted(pitch)) return leave3d(zoom)
      zoomBefore.current = zoom
      set3d(true)
      return tiltTarget(zoom)
    },
  }
}
