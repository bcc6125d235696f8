import type { RoomOptions } from './useRoomOptions'

/** The windows behind the header. */
export function RoomSheets(_: { options: RoomOptions }) {
  return null
}
