import { DEFAULT_API_BASE_URL } from '../../services/baseUrl'
import { buildSettings } from '../../services/buildSettings'

export function pickProviderUrl(candidate: string | undefined, fallback: string): string {
  const url = candidate?.trim() ?? ''
  return url.startsWith('https://') ? url : fallback
}

const serverStyle = (name: string) => `${DEFAULT_API_BASE_URL}/maps/styles/${name}.json`

export const MAP_STYLE_URL = pickProviderUrl(
  buildSettings.mapStyleUrl ?? serverStyle('liberty'),
  buildSettings.freeMapStyleUrl,
)
export const MAP_STYLE_DARK_URL = pickProviderUrl(
  buildSettings.mapStyleDarkUrl ?? serverStyle('dark'),
  buildSettings.freeMapStyleDarkUrl,
)

/** The style of the vector map. */
export function mapStyleUrl(scheme: string): string {
  return scheme === 'dark' ? MAP_STYLE_DARK_URL : MAP_STYLE_URL
}

const rule = (featureType: string | null, elementType: string, color: string) => ({
  ...(featureType && { featureType }),
  elementType,
  stylers: [{ color }],
})

const GOOGLE_DARK_STYLE = [
  rule(null, 'geometry', '#141a26'),
  rule(null, 'labels.text.fill', '#8a94a8'),
  rule(null, 'labels.text.stroke', '#0b0e14'),
  rule('administrative', 'geometry', '#2a3142'),
  rule('poi', 'geometry', '#182031'),
  rule('poi.park', 'geometry', '#132620'),
  rule('road', 'geometry', '#232b3b'),
  rule('road', 'geometry.stroke', '#1a2130'),
  rule('road.highway', 'geometry', '#2e3850'),
  rule('transit', 'geometry', '#1c2333'),
  rule('water', 'geometry', '#0a1a2e'),
  rule('water', 'labels.text.fill', '#4b6a8f'),
]

/** What Google's map draws otherwise than by default. */
export function googleMapStyle(scheme: string) {
  return scheme === 'dark' ? GOOGLE_DARK_STYLE : []
}
