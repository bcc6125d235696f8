/** The windows of the room's header, which other pieces of the screen open too. */
export interface RoomOptions {
  openMembers(): void
  openRetention(): void
}

export function useRoomOptions(): RoomOptions {
  return { openMembers: () => undefined, openRetention: () => undefined }
}
