import { useEffect, useMemo } from 'react'
import { routesApi } from '../../services/api'
import type { Id, Point, TravelMode } from '../../services/records/common'
import type { TravelRoute } from '../../services/records/places'
import { createStore } from '../../services/store'
import { onComeback } from '../../ui/comeback'
import { needsReroute, type RouteMark } from '../map/needsReroute'
import { DEFAULT_TRAVEL_MODE } from './travelModes'
import type { TravelModes } from './useTravelModes'

export interface MemberRoute extends TravelRoute {
  mode: TravelMode
}
export type MemberRoutes = Readonly<Record<Id, MemberRoute>>

export interface Traveller {
  userId: Id
  position: Point
}

const NO_MODES: TravelModes = {}

export function createRoutes(activityId: Id) {
  const routes = createStore<MemberRoutes>({})
  const asked = new Map<Id, RouteMark & { pending: boolean }>()
  let last = ''

  function keepOnly(isKept: (userId: Id) => boolean): void {
    const all = Object.entries(routes.get())
    const kept = all.filter(([userId]) => isKept(userId))
    if (kept.length < all.length) routes.set(Object.fromEntries(kept))
  }

  async function ask({ userId, position }: Traveller, mode: TravelMode): Promise<void> {
    const mark = { from: position, at: Date.now(), mode, pending: true }
    asked.set(userId, mark)
    const route = await routesApi.route(activityId, position, mode).catch(() => null)
    if (asked.get(userId) !== mark) return // they have left, or travel in another way by now
    mark.pending = false
    if (route) routes.set({ ...routes.get(), [userId]: { ...route, mode } })
    else if (routes.get()[userId]?.mode !== mode) keepOnly(other => other !== userId)
  }

  return {
    get: routes.get,
    use: routes.use,

    /** Whose way is missing is asked for again by the next `follow`. */
    forgetMissing(): void {
      for (const [userId, { pending }] of [...asked]) {
        if (!pending && !routes.get()[userId]) asked.delete(userId)
      }
      last = ''
    },

    follow(people: readonly Traveller[], modes: TravelModes): void {
      const modeOf = (userId: Id) => modes[userId] ?? DEFAULT_TRAVEL_MODE
      const now = people
        .map(({ userId, position: { lat, lng } }) =>
          [userId, lat.toFixed(4), lng.toFixed(4), modeOf(userId)].join(),
        )
        .join('|')
      if (now === last) return // nobody has moved more than a few steps
      last = now

      const here = new Set(people.map(({ userId }) => userId))
      for (const userId of [...asked.keys()]) if (!here.has(userId)) asked.delete(userId)
      keepOnly(userId => here.has(userId))

      for (const person of people) {
        const mark = asked.get(person.userId)
        const mode = modeOf(person.userId)
        const isDue = !mark?.pending && needsReroute(mark, person.position, Date.now())
        if (isDue || (mark && mark.mode !== mode)) void ask(person, mode)
      }
    },
  }
}

/** By user id, each member's way to the meeting point by road. The server knows where that is; here it tells a move. */
export function useDrivingRoutes(
  activityId: Id,
  people: readonly Traveller[],
  modes: TravelModes = NO_MODES,
  target: Point | null = null,
): MemberRoutes {
  // biome-ignore lint/correctness/useExhaustiveDependencies: the ways to another place are others
  const routes = useMemo(() => createRoutes(activityId), [activityId, target?.lat, target?.lng])
  useEffect(() => {
    routes.follow(people, modes)
    return onComeback(() => {
      routes.forgetMissing() // there may have been no connection, and whoever has arrived moves no more
      routes.follow(people, modes)
    })
  }, [routes, people, modes])
  return routes.use()
}
