import type { ActivityType, Person } from '../../services/records/common'

/** What the header tells of a chat. */
export interface HeaderFacts {
  title: string
  /** Everybody but the user. */
  people: Person[]
  activityType: ActivityType | null
  /** The room itself has told, not only the request that led to it. */
  isLoaded: boolean
  isGroup: boolean
  isDirect: boolean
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

/** The question is longer where it also says what becomes of the meetup. */
export function questionWidth({ isGroup }: HeaderFacts, width: number): number {
  return Math.min(width / 2, isGroup ? 140 : 260)
}

/** The browser's header lets a long title run under its buttons. */
export function titleWidth(facts: HeaderFacts, width: number): number {
  const { mayLeave, leaving, isClosed } = facts
  const icons = ICONS * ACTION_WIDTH + (mayLeave ? LEAVE_WIDTH : 0)
  const actions = isClosed ? 0 : leaving ? questionWidth(facts, width) : icons
  return width - WAY_BACK - MARGINS - actions
}
