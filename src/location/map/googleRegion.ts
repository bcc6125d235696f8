import type { Point } from '../../services/records/common'
import type { MapRegion } from './region'

export const googlePoint = ({ lat, lng }: Point) => ({ latitude: lat, longitude: lng })

export const googleRegion = ({ center, latDelta, lngDelta }: MapRegion) => ({
  ...googlePoint(center),
  latitudeDelta: latDelta,
  longitudeDelta: lngDelta,
})
