import type { Point } from '../../src/services/records/common'
import { coarse, distanceM } from '../core/geo.ts'
import { lat, lng, nullable, oneOf, read } from '../core/input.ts'
import type { World } from '../world'

const NEAR_M = 40_000

/** Who looks at which part of the map, and hears that something changed there. */
export function watchers(world: World) {
  const { sockets } = world

  sockets.on('nearby:watch', ({ socket, payload }) => {
    const watch = read(payload, { lat: nullable(lat), lng: nullable(lng), slot: oneOf('nearby', 'activity') })
    const watched: Record<string, Point> = { ...socket.data.watched }
    if (watch.lat === null || watch.lng === null) delete watched[watch.slot]
    else watched[watch.slot] = { lat: watch.lat, lng: watch.lng }
    socket.data.watched = watched
  })

  return {
    tell(exactly: Point): void {
      const at = coarse(exactly)
      for (const socket of sockets.all()) {
        const watched: Point[] = Object.values(socket.data.watched ?? {})
        if (watched.some(center => distanceM(center, at) <= NEAR_M)) socket.emit('nearby:changed', at)
      }
    },
  }
}

export type Watchers = ReturnType<typeof watchers>
