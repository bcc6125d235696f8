import type { Id } from './common'

export type SocketAck<T> = ({ ok: true } & T) | { ok: false; error: string }

export type MeetupLocation = { user_id: Id; lat: number; lng: number; approximate?: boolean }
// total: host included
export type MeetState = { met_count: number; total: number; complete: boolean; met: Record<Id, boolean> }
