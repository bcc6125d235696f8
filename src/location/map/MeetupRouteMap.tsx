import { useWindowDimensions, View } from 'react-native'
import { loadMapLibre } from '../../platform/vectorMap'
import type { Point } from '../../services/records/common'
import { usePalette } from '../../ui/theme'
import { canShowMap } from './IntentsMap'
import { MeetupRouteMapGoogle } from './MeetupRouteMapGoogle'
import { MeetupRouteMapLibre } from './MeetupRouteMapLibre'
import type { LatLng } from './mercator'
import type { RoutePerson } from './routeLines'

export interface MeetupRouteMapProps {
  /** The meeting point. */
  destination: Point & { name: string }
  /** As `routeLines` gives them. */
  lines: RoutePerson[]
  /** Road routes by user id; who has none gets a straight line. */
  routes?: Record<string, LatLng[]>
  /** By user id. */
  colors?: Record<string, string>
  hostId: string
}

const HEIGHT = 280

/** Everybody's way to the meeting point. */
export function MeetupRouteMap(props: MeetupRouteMapProps) {
  const { scheme } = usePalette()
  const { height } = useWindowDimensions()
  const ml = loadMapLibre()
  if (!canShowMap()) return null
  return (
    // it takes every drag: filling a low window, it would leave no place from which to scroll on
    <View style={{ height: Math.min(HEIGHT, height / 2) }}>
      {/* another scheme is another style, and that is another map */}
      {ml ? <MeetupRouteMapLibre key={scheme} ml={ml} {...props} /> : <MeetupRouteMapGoogle {...props} />}
    </View>
  )
}
