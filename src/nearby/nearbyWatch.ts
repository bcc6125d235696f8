import { useEffect } from 'react'
import { distanceM } from '../location/distance'
import type { Point } from '../services/records/common'
import { useRealtime } from '../shell/realtime/realtime'
import { RANGE_CAP_M } from './ranges'

/** Degrees. The server is told this much of where somebody looks, and no more. */
const CELL = 0.1
/** How far a place may be from the point that stands for it. */
const ROUGH_M = 8000
const REFETCH = { ms: 150, jitterMs: 350 }

export function watchPoint(point: Point | null | undefined): Point | null {
  if (!point || !Number.isFinite(point.lat) || !Number.isFinite(point.lng)) return null
  const centre = (degrees: number) => Math.round((Math.floor(degrees / CELL) * CELL + CELL / 2) * 100) / 100
  return { lat: centre(point.lat), lng: centre(point.lng) }
}

function isWithin(limitM: number, from: Point, changed: Partial<Point>): boolean {
  const { lat, lng } = changed
  return Number.isFinite(lat) && Number.isFinite(lng) && distanceM(from, changed as Point) <= limitM
}

/** Whether a change concerns who searches around `origin`. */
export function isNearbyChangeRelevant(origin: Point | null | undefined, changed: Partial<Point>): boolean {
  return !!origin && isWithin(RANGE_CAP_M + ROUGH_M, origin, changed)
}

/** Whether a change may be one of the activity in that area; without an area, each may. */
export function isActivityChangeRelevant(area: Point | null | undefined, changed: Partial<Point>): boolean {
  return !area || isWithin(2 * ROUGH_M, area, changed)
}

/** Everybody nearby hears of a change at the same moment: they must not all ask at once. */
export function liveRefetchDelay(random = Math.random()): number {
  return REFETCH.ms + Math.round(Math.min(Math.max(random, 0), 1) * REFETCH.jitterMs)
}

/** Has the server send `nearby:changed` for the surroundings of a place, as long as the screen is there. */
export function useNearbyWatch(origin: Point | null | undefined, slot: 'nearby' | 'activity'): void {
  const { socket } = useRealtime()
  const { lat, lng } = watchPoint(origin) ?? {}
  useEffect(() => {
    if (!socket || lat === undefined || lng === undefined) return
    const tell = (point: Point | { lat: null; lng: null }) => {
      if (socket.connected) socket.emit('nearby:watch', { ...point, slot }) // else it would be sent later as well
    }
    const watch = () => tell({ lat, lng })
    watch()
    socket.on('connect', watch)
    return () => {
      socket.off('connect', watch)
      tell({ lat: null, lng: null })
    }
  }, [socket, lat, lng, slot])
}
