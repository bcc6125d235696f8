import { loadGoogleMap } from '../../platform/googleMap'
import { loadMapLibre } from '../../platform/vectorMap'
import type { Intent } from '../../services/records/activities'
import type { Point } from '../../services/records/common'
import { usePalette } from '../../ui/theme'
import { IntentsMapGoogle } from './IntentsMapGoogle'
import { IntentsMapLibre } from './IntentsMapLibre'

export type MappedIntent = Pick<
  Intent,
  | 'id'
  | 'user_id'
  | 'display_name'
  | 'activity_type'
  | 'custom_title'
  | 'lat'
  | 'lng'
  | 'destination_name'
  | 'destination_lat'
  | 'destination_lng'
>

export interface IntentsMapProps {
  /** The activities were searched around it. */
  searchOrigin: Point
  intents: MappedIntent[]
  /** The searched range: it frames the map when there is no pin. */
  radiusM: number
  myUserId: string
  onSelect(activityId: string): void
  selectedId?: string | null
  /** Whether the map takes gestures; locked, it lets the page scroll. */
  interactive?: boolean
  /** Asks whoever holds the map to unlock (true) or lock it. */
  onInteractiveChange(interactive: boolean): void
  myPosition?: Point | null
}

/** Whether there is anything to draw a map with. */
export const canShowMap = () => (loadMapLibre() ?? loadGoogleMap()) !== null

/** The open activities around a place. */
export function IntentsMap(props: IntentsMapProps) {
  const { scheme } = usePalette()
  const ml = loadMapLibre()
  // another scheme is another style, and that is another map
  return ml ? <IntentsMapLibre key={scheme} ml={ml} {...props} /> : <IntentsMapGoogle {...props} />
}
