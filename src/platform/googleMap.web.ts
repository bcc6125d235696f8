import type { GoogleMap } from './googleMap'

export const loadGoogleMap = (): GoogleMap | null => null
