import { storage } from '../platform/storage'
import { parseJson } from '../services/parseJson'
import type { Id, Iso, Point } from '../services/records/common'
import type { MyActivities } from '../services/records/myActivities'
import { onSignOut } from '../services/resets'
import { createStore } from '../services/store'
import type { MeetupSpot } from './gps/gpsPhases'

// An accepted request doesn't say where people meet, so the phone remembers it from the user's activities. What others
// are told before they are let in is only roughly there.

type Spots = Readonly<Record<Id, MeetupSpot>>

const MOST = 50
const KEPT_MS = 12 * 60 * 60_000

const spots = createStore<Spots>({})
let owner: { userId: Id; loaded: Promise<void> } | null = null

export const useMeetupSpots = spots.use
export const meetupSpotsSnapshot = spots.get

const keyOf = (userId: Id) => `mevra.meetupSpots.${userId}`

function isSpot(value: unknown): value is MeetupSpot {
  const { lat, lng, expiresAt } = Object(value)
  return [lat, lng, expiresAt].every(Number.isFinite)
}

function pruned(all: Record<Id, unknown>): Spots {
  const current = Object.entries(all).filter(
    (entry): entry is [Id, MeetupSpot] => isSpot(entry[1]) && entry[1].expiresAt + KEPT_MS > Date.now(),
  )
  return Object.fromEntries(current.sort(([, a], [, b]) => b.expiresAt - a.expiresAt).slice(0, MOST))
}

export function loadMeetupSpots(userId: Id): Promise<void> {
  if (owner?.userId === userId) return owner.loaded
  resetMeetupSpots()
  const mine = { userId, loaded: Promise.resolve() }
  owner = mine
  mine.loaded = storage.get(keyOf(userId)).then(
    text => {
      const stored = Object(parseJson(text))
      if (owner === mine) spots.set(pruned({ ...stored, ...spots.get() })) // what came meanwhile is newer
    },
    () => undefined,
  )
  return mine.loaded
}

function resetMeetupSpots(): void {
  owner = null
  spots.reset()
}
onSignOut(resetMeetupSpots)

/** Not before the stored ones are in, which it would overwrite. */
async function save(): Promise<void> {
  const mine = owner
  await mine?.loaded
  if (mine && mine === owner) await storage.set(keyOf(mine.userId), JSON.stringify(spots.get()))
}

export function rememberMeetupSpot(intentId: Id, { lat, lng }: Point, expiresAt: Iso): void {
  const spot: MeetupSpot = { lat, lng, expiresAt: Date.parse(expiresAt) }
  const known = spots.get()[intentId]
  const isKnown = known?.lat === lat && known.lng === lng && known.expiresAt === spot.expiresAt
  if (!owner || !isSpot(spot) || isKnown) return
  spots.set(pruned({ ...spots.get(), [intentId]: spot }))
  save().catch(() => undefined) // they still hold for this run
}

/** For whoever reads the user's activities. */
export function rememberJoinedSpots({ joined }: Pick<MyActivities, 'joined'>): void {
  for (const { id, lat, lng, expires_at } of joined) {
    if (lat != null && lng != null) rememberMeetupSpot(id, { lat, lng }, expires_at)
  }
}

export function meetupSpot(intentId: Id): Point | null {
  const spot = spots.get()[intentId]
  return spot ? { lat: spot.lat, lng: spot.lng } : null
}
