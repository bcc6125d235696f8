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
const ROUNDING_M = 0.01

const between = (least: number, value: number, most: number) => Math.max(least, Math.min(most, value))

/** A way in metres on a flat piece of the earth. */
interface Path {
  x: Float64Array
  y: Float64Array
  /** How far along the way each point lies. */
  along: Float64Array
}

function pathOf(way: LatLng[], metresPerLng: number): Path {
  const x = new Float64Array(way.length)
  const y = new Float64Array(way.length)
  const along = new Float64Array(way.length)
  for (let i = 0; i < way.length; i++) {
    x[i] = way[i]![1] * metresPerLng
    y[i] = way[i]![0] * METRES_PER_DEGREE
    if (i > 0) along[i] = along[i - 1]! + Math.hypot(x[i]! - x[i - 1]!, y[i]! - y[i - 1]!)
  }
  return { x, y, along }
}

/** The last point before `end` that lies no farther along the way than that, or -1. */
function lastWithin(along: Float64Array, metres: number, end: number): number {
  let [low, high] = [0, end]
  while (low < high) {
    const middle = (low + high) >> 1
    if (along[middle]! <= metres) low = middle + 1
    else high = middle
  }
  return low - 1
}

/** Looks from the end, and leaves out what is too short to have come back from as far away as the way is there. */
function isNearPath(px: number, py: number, { x, y, along }: Path, toleranceM: number): boolean {
  let i = along.length - 2
  while (i >= 0) {
    const [fromX, fromY] = [x[i]!, y[i]!]
    const dx = x[i + 1]! - fromX
    const dy = y[i + 1]! - fromY
    const part = between(0, ((px - fromX) * dx + (py - fromY) * dy) / (dx * dx + dy * dy || 1), 1)
    if ((px - fromX - part * dx) ** 2 + (py - fromY - part * dy) ** 2 <= toleranceM ** 2) return true
    const away = Math.hypot(px - fromX, py - fromY) - toleranceM - ROUNDING_M
    i = away > 0 ? lastWithin(along, along[i]! - away, i) : i - 1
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
  const path = pathOf(longer, metresPerLng)
  const enough = Math.min(minPoints, Math.ceil(share * shorter.length))
  let near = 0
  // they end at the same place, so whatever they share is found there first
  for (let i = shorter.length - 1; i >= 0 && near < enough; i--) {
    const [lat, lng] = shorter[i]!
    if (isNearPath(lng * metresPerLng, lat * METRES_PER_DEGREE, path, toleranceM)) near++
  }
  return near >= enough
}

const known = new WeakMap<LatLng[], WeakMap<LatLng[], boolean>>()

/** Looked up once for each two routes: people move along them every few seconds, and the search can be long. */
function runTogether(a: LatLng[], b: LatLng[]): boolean {
  const others = known.get(a) ?? new WeakMap<LatLng[], boolean>()
  known.set(a, others)
  const answer = others.get(b) ?? routesOverlap(a, b)
  others.set(b, answer)
  return answer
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
      if (one === other || !runTogether(item.coords, items[j]!.coords)) continue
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
  const roads = people.flatMap(({ userId: id }) => {
    const coords = routes[id] ?? []
    return coords.length < 2 ? [] : [{ id, coords }]
  })
  const lanes = routeGroups(roads)
  return people.map(({ userId, position }, index) => {
    const lane = lanes[userId]
    const { rank, groupSize } = lane ?? { rank: 0, groupSize: 1 }
    const rest: LatLng[] = lane ? routes[userId]! : [[destination.lat, destination.lng]]
    return {
      userId,
      color: colors[userId] ?? routeColor(index),
      dashed: !lane,
      width: lane ? laneLayout(groupSize).widthPx : DASHED_WIDTH,
      coords: [[position.lat, position.lng], ...rest],
      rank,
      groupSize,
      offsetPx: laneOffsetPx(rank, groupSize),
    }
  })
}
