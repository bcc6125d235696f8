import type { Point } from '../../services/records/common'
import type { LatLng } from './mercator'
import { routeColor } from './routeColors'
import type { Traveller } from './routeLines'

/** One person's way to the destination, as it is drawn. */
export interface RouteOverlayLine {
  userId: string
  color: string
  /** A straight line, for want of a road route. */
  dashed: boolean
  width: number
  coords: LatLng[]
  /** Among the lines that run together, from 0. */
  rank: number
  groupSize: number
  /** To the left of the way, so that lines that run together lie side by side. */
  offsetPx: number
}

const SOLO_WIDTH = 5
const DASHED_WIDTH = 3
const MAX_BAND_PX = 36
const METRES_PER_DEGREE = 111_320

const between = (least: number, value: number, most: number) => Math.max(least, Math.min(most, value))

function isNearPath(x: number, y: number, path: Float64Array, toleranceM: number): boolean {
  for (let i = 0; i + 3 < path.length; i += 2) {
    const fromX = path[i]!
    const fromY = path[i + 1]!
    const dx = path[i + 2]! - fromX
    const dy = path[i + 3]! - fromY
    const along = between(0, ((x - fromX) * dx + (y - fromY) * dy) / (dx * dx + dy * dy || 1), 1)
    if ((x - fromX - along * dx) ** 2 + (y - fromY - along * dy) ** 2 <= toleranceM ** 2) return true
  }
  return false
}

/** Whether two routes share so much of their way that one would hide the other. */
export function routesOverlap(
  a: LatLng[],
  b: LatLng[],
  toleranceM = 30,
  share = 0.2,
  minPoints = 2,
): boolean {
  if (a.length < 2 || b.length < 2) return false
  const [shorter, longer] = a.length <= b.length ? [a, b] : [b, a]
  const metresPerLng = METRES_PER_DEGREE * Math.cos((shorter[0]![0] * Math.PI) / 180)
  const path = new Float64Array(longer.flatMap(([lat, lng]) => [lng * metresPerLng, lat * METRES_PER_DEGREE]))
  const enough = Math.min(minPoints, Math.ceil(share * shorter.length))
  let near = 0
  for (const [lat, lng] of shorter) {
    if (isNearPath(lng * metresPerLng, lat * METRES_PER_DEGREE, path, toleranceM)) near++
    if (near >= enough) return true
  }
  return false
}

export interface Lane {
  rank: number
  groupSize: number
}

/** Routes that overlap share a group, and so do those that only have a third one in common. */
export function routeGroups(items: { id: string; coords: LatLng[] }[]): Record<string, Lane> {
  const groupOf = items.map((_, index) => index)
  items.forEach((item, i) => {
    for (let j = i + 1; j < items.length; j++) {
      const [one, other] = [groupOf[i], groupOf[j]]
      if (one === other || !routesOverlap(item.coords, items[j]!.coords)) continue
      groupOf.forEach((group, index) => {
        if (group === other) groupOf[index] = one!
      })
    }
  })
  return Object.fromEntries(
    items.map(({ id }, index) => {
      const isSame = (group: number) => group === groupOf[index]
      return [
        id,
        { rank: groupOf.slice(0, index).filter(isSame).length, groupSize: groupOf.filter(isSame).length },
      ]
    }),
  )
}

export function laneLayout(groupSize: number): { gapPx: number; widthPx: number } {
  if (groupSize <= 1) return { gapPx: 0, widthPx: SOLO_WIDTH }
  const gapPx = between(3, MAX_BAND_PX / (groupSize - 1), 6)
  return { gapPx, widthPx: between(2.5, gapPx - 1, 5) }
}

export function laneOffsetPx(rank: number, groupSize: number): number {
  return groupSize <= 1 ? 0 : (rank - (groupSize - 1) / 2) * laneLayout(groupSize).gapPx
}

/** `routes` and `colors` by user id. */
export function routeOverlay(
  people: Traveller[],
  destination: Point,
  routes: Record<string, LatLng[]>,
  colors: Record<string, string>,
): RouteOverlayLine[] {
  const ways = people.map(({ userId, position }) => {
    const route = routes[userId] ?? []
    const dashed = route.length < 2
    const rest: LatLng[] = dashed ? [[destination.lat, destination.lng]] : route
    const coords: LatLng[] = [[position.lat, position.lng], ...rest]
    return { id: userId, dashed, coords }
  })
  const lanes = routeGroups(ways.filter(({ dashed }) => !dashed))
  return ways.map(({ id, dashed, coords }, index) => {
    const { rank, groupSize } = lanes[id] ?? { rank: 0, groupSize: 1 }
    return {
      userId: id,
      color: colors[id] ?? routeColor(index),
      dashed,
      width: dashed ? DASHED_WIDTH : laneLayout(groupSize).widthPx,
      coords,
      rank,
      groupSize,
      offsetPx: laneOffsetPx(rank, groupSize),
    }
  })
}
