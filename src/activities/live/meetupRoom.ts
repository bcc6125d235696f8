import type { LocationFix } from '../../location/position'
import { type WatchPolicy, watchFixes } from '../../location/watchFixes'
import type { Stop } from '../../platform/once'
import type { Id, Iso, Point } from '../../services/records/common'
import type { MeetState, MeetupLocation, Payload } from '../../services/records/socket'
import { createStore } from '../../services/store'
import { type AppSocket, listen } from '../../shell/realtime/socket'
import { holdBleSession, meetSnapshot, releaseBleSession } from '../proximity/bleSession'

/** Why the server keeps the user's position from the others. */
export type SharingIssue = 'mock_location_refused' | 'implausible_location'

export type Locations = Readonly<Record<Id, MeetupLocation>>
export interface MeetupValues {
  /** Null until this phone has found itself. */
  me: Point | null
  locations: Locations
  arrivals: Readonly<Record<Id, Iso>>
  meet: MeetState | null
  sharingIssue: SharingIssue | null
}

type OwnPosition = Payload<'location:update'>

const SNAPSHOT_MS = 60_000
const MEET_CHECK_MS = 5000
const SENDS_APART_MS = 5000
const HEARTBEAT_MS = 30_000
/** Not the whole heartbeat, or one that comes a little early would wait for the next. */
const STALE_MS = 29_000
const WATCH: WatchPolicy = { accuracy: 'high', timeIntervalMs: SENDS_APART_MS, distanceIntervalM: 10 }

/** Who is listed is there; a rough position doesn't replace an exact one. */
export function mergeSnapshot(held: Locations, listed: readonly MeetupLocation[]): Locations {
  return Object.fromEntries(
    listed.map(location => {
      const before = held[location.user_id]
      const isExacter = location.approximate && before && !before.approximate
      return [location.user_id, isExacter ? before : location]
    }),
  )
}

export function ownPosition({ coords, accuracyM, mocked }: LocationFix): OwnPosition {
  return {
    ...coords,
    ...(accuracyM !== null && { accuracy_m: accuracyM }),
    ...(mocked && { mocked }),
  }
}

/** What the members of a live meetup tell each other. Each part runs until what it gave is called. */
export function createMeetupRoom(roomId: Id) {
  const values = createStore<MeetupValues>({
    me: null,
    locations: {},
    arrivals: {},
    meet: null,
    sharingIssue: null,
  })
  const change = (part: Partial<MeetupValues>) => values.set({ ...values.get(), ...part })

  return {
    get: values.get,
    use: values.use,

    receive(socket: AppSocket): Stop {
      let isOn = true
      const look = () => {
        if (!socket.connected) return
        socket.emit('location:snapshot', { room_id: roomId }, reply => {
          if (!isOn || !reply?.ok) return
          const { locations, arrivals, meet } = reply
          change({
            locations: mergeSnapshot(values.get().locations, locations),
            ...(arrivals && { arrivals }),
            ...(meet && { meet }),
          })
        })
      }
      const stopEvents = listen(
        socket,
        {
          'location:updated': location =>
            change({ locations: { ...values.get().locations, [location.user_id]: location } }),
          'location:removed'({ user_id }) {
            const { [user_id]: _, ...locations } = values.get().locations
            change({ locations })
          },
          'meetup:arrived': ({ user_id, arrived_at }) =>
            change({ arrivals: { [user_id]: arrived_at, ...values.get().arrivals } }), // the first time counts
          'meetup:met': ({ room_id: _, ...meet }) => change({ meet }),
        },
        roomId,
      )
      look()
      const timer = setInterval(look, SNAPSHOT_MS)
      return () => {
        isOn = false
        clearInterval(timer)
        stopEvents()
      }
    },

    share(socket: AppSocket | null): Stop {
      let isOn = true
      let sentAt = 0
      let last: OwnPosition | null = null
      const sendIfOlder = (ms: number) => {
        // without a connection it would wait in the client, and leave when the map may be closed
        if (!last || !socket?.connected || Date.now() - sentAt < ms) return
        sentAt = Date.now()
        socket.emit('location:update', last, reply => {
          if (!isOn || !reply) return
          if (reply.ok) change({ sharingIssue: null })
          else if (isSharingIssue(reply.error)) change({ sharingIssue: reply.error })
        })
      }
      const stopWatching = watchFixes(WATCH, fix => {
        change({ me: fix.coords })
        last = ownPosition(fix)
        sendIfOlder(SENDS_APART_MS)
      })
      const heartbeat = setInterval(() => sendIfOlder(STALE_MS), HEARTBEAT_MS)
      // at a start the phone often knows its place before it is connected
      const onConnect = () => sendIfOlder(SENDS_APART_MS)
      socket?.on('connect', onConnect)
      return () => {
        isOn = false
        clearInterval(heartbeat)
        socket?.off('connect', onConnect)
        stopWatching()
      }
    },

    /** Over Bluetooth, that people have found each other. */
    confirm(socket: AppSocket | null): Stop {
      let isOn = true
      const holder = `meetup:${roomId}`
      void holdBleSession(holder)
      const timer = setInterval(() => {
        const { available, token, seen } = meetSnapshot()
        if (!available || !socket?.connected) return
        const heard = { room_id: roomId, token, seen }
        socket.emit('meetup:ble', heard, reply => {
          if (isOn && reply?.ok) change({ meet: reply.meet ?? null })
        })
      }, MEET_CHECK_MS)
      return () => {
        isOn = false
        clearInterval(timer)
        void releaseBleSession(holder)
      }
    },
  }
}

function isSharingIssue(code: string): code is SharingIssue {
  return code === 'mock_location_refused' || code === 'implausible_location'
}
