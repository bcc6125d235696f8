import { offsetRouteAtZoom } from '../../src/location/map/mercator'
import type { Traveller } from '../../src/location/map/routeLines'
import { routeOverlay } from '../../src/location/map/routeOverlay'

export interface Given {
  people: number
  /** Of each road. */
  points: number
}

const TARGET = { lat: 32.0021, lng: 34.7381 }
/** About 60 m: of two roads from different sides only the end is near the other. */
const STEP_DEG = 0.0006
const SIDES = 3
const POSITIONS = 12
const ZOOM = 13.5

/** A minute of a live map: each road comes once, and everybody sends a position every five seconds. */
export default function meetupMap({ people, points }: Given): () => void {
  const travellers: Traveller[] = []
  const roads: Record<string, [number, number][]> = {}
  for (let n = 0; n < people; n++) {
    const userId = `person ${n}`
    const turn = (2 * Math.PI * (n % SIDES)) / SIDES
    const road = Array.from({ length: points }, (_, index): [number, number] => {
      const away = STEP_DEG * (points - 1 - index)
      const bend = turn + 0.2 * Math.sin(index / 9)
      return [TARGET.lat + away * Math.sin(bend), TARGET.lng + away * Math.cos(bend)]
    })
    roads[userId] = road
    travellers.push({ userId, name: userId, isMe: n === 0, position: TARGET })
  }
  return () => {
    for (let time = 0; time < POSITIONS; time++) {
      for (const traveller of travellers) {
        const [lat, lng] = roads[traveller.userId]![time % points]!
        traveller.position = { lat, lng }
        for (const line of routeOverlay(travellers, TARGET, roads, {})) {
          offsetRouteAtZoom(line.coords, line.offsetPx, ZOOM)
        }
      }
    }
  }
}
