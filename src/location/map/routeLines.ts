import type { Point } from '../../services/records/common'
import { distanceM } from '../distance'

/** Somebody on the way to a meeting point. */
export interface Traveller {
  userId: string
  /** "You" for the user. */
  name: string
  /** Also the user's own. */
  ownName?: string | null
  position: Point
  isMe: boolean
  avatarUrl?: string | null
  /** The position is a coarse one. */
  approximate?: boolean
}

export interface RoutePerson extends Traveller {
  /** In a straight line to the destination. */
  distanceM: number
}

/** Nearest first, the user before others who are as near. */
export function routeLines(destination: Point, people: Traveller[]): RoutePerson[] {
  return people
    .map(person => ({ ...person, distanceM: distanceM(person.position, destination) }))
    .sort((a, b) => a.distanceM - b.distanceM || Number(b.isMe) - Number(a.isMe))
}

/** Whole minutes, never none. */
export function etaMinutes(seconds: number): number {
  return Math.max(1, Math.round(seconds / 60))
}
