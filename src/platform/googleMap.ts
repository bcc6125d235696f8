import { hasNative } from './native'
import { once } from './once'

type Maps = typeof import('react-native-maps')

export interface GoogleMap {
  MapView: Maps['default']
  Marker: Maps['Marker']
  Polyline: Maps['Polyline']
  PROVIDER_GOOGLE: Maps['PROVIDER_GOOGLE']
}

/** For phones that can't draw the vector map. */
export const loadGoogleMap = once<GoogleMap>(() => {
  if (!hasNative('RNMapsAirModule')) return null
  const { default: MapView, Marker, Polyline, PROVIDER_GOOGLE } = require('react-native-maps') as Maps
  return { MapView, Marker, Polyline, PROVIDER_GOOGLE }
})
