import { ApiError } from '../../services/client'
import type { DestinationZone } from '../../services/records/common'

/** Areas that a destination may lie in and that the user has to be warned about. */
export const DESTINATION_ZONES = ['area_a', 'area_b', 'area_c'] as const satisfies DestinationZone[]

export function isDestinationZone(value: unknown): value is DestinationZone {
  return DESTINATION_ZONES.some(zone => zone === value)
}

export function zoneSeverity(zone: unknown): 'prohibited' | 'caution' {
  return zone === 'area_a' ? 'prohibited' : 'caution'
}

/** The zone that the server wants the user to be warned about before it takes the activity. */
export function zoneAckRequired(error: unknown): DestinationZone | null {
  if (!(error instanceof ApiError) || error.code !== 'destination_zone_ack_required') return null
  const { zone } = Object(error.body)
  return isDestinationZone(zone) ? zone : null
}
