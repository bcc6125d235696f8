import type { TravelMode } from '../../services/records/common'
import type { MciName } from '../../ui/Glyph'

export const TRAVEL_MODES: readonly TravelMode[] = ['driving', 'walking', 'cycling']
/** Of everybody who hasn't said otherwise. */
export const DEFAULT_TRAVEL_MODE: TravelMode = 'driving'
export const TRAVEL_MODE_ICON = {
  driving: 'car',
  walking: 'walk',
  cycling: 'bike',
} as const satisfies Record<TravelMode, MciName>

export const isTravelMode = (value: unknown): value is TravelMode => TRAVEL_MODES.some(mode => mode === value)

/** What a new activity or a new member begins with. */
export const suggestedTravelMode = (): TravelMode => 'driving'
