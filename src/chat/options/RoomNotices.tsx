import type { RoomOptions } from './useRoomOptions'

/** Above the messages: when the room closes, and how long messages stay. */
export function RoomNotices(_: { options: RoomOptions }) {
  return null
}
