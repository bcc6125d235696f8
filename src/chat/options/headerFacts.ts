import type { ActivityType, Id, Person } from '../../services/records/common'

/** What the header tells of a chat. */
export interface HeaderFacts {
  roomId: Id
  title: string
  /** Everybody but the user. */
  people: Person[]
  activityType: ActivityType | null
  /** The room itself has told, not only the request that led to it. */
  isLoaded: boolean
  isGroup: boolean
  isDirect: boolean
  /** Nothing tells what a chat between friends is before its room does. */
  isActivity: boolean
  mayLeave: boolean
  isMuted: boolean
  /** There is nothing to set any more. */
  isClosed: boolean
  /** Whether to leave is being asked, or done. */
  leaving: 'asked' | 'running' | null
}

/** The widths of what stands beside the title. */
export const ACTION_WIDTH = 36
const ICONS = 3
const WAY_BACK = 56
const LEAVE_WIDTH = 56
const MARGINS = 8

/** The question is longer where it also says what becomes of the meetup. The faces stay beside it if they can. */
export function questionWidth({ isGroup }: HeaderFacts, width: number): number {
  const [faces, least, most] = isGroup ? [90, 80, 140] : [40, 150, 200]
  const room = width - WAY_BACK - MARGINS - ICONS * ACTION_WIDTH - faces
  return Math.max(least, Math.min(room, most))
}

/** The browser's header lets a long title run under its buttons. */
export function titleWidth(facts: HeaderFacts, width: number): number {
  const { mayLeave, leaving, isClosed } = facts
  const leave = leaving ? questionWidth(facts, width) : mayLeave ? LEAVE_WIDTH : 0
  return width - WAY_BACK - MARGINS - (isClosed ? 0 : ICONS * ACTION_WIDTH + leave)
}
