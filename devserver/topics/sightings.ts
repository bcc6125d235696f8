import { list, record, whole } from '../core/input.ts'

/** What a phone calls itself over Bluetooth, new for each session. */
export const bleToken = (value: unknown) =>
  typeof value === 'string' && /^[0-9a-f]{24}$/.test(value) ? value : undefined

/** The phones that one has heard. */
export const sightings = list(record({ token: bleToken, rssi: whole(-127, 20) }), 50)
