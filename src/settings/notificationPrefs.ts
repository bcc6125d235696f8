import type { NotificationPrefs } from '../services/records/app'

export const NOTIFICATION_SWITCHES = [
  'match_activities_push',
  'chat_messages',
  'join_requests',
  'friend_requests',
  'friend_suggestions',
  'weekly_prompt',
  'smart_recommendations',
] as const
export type NotificationSwitch = (typeof NOTIFICATION_SWITCHES)[number]

/** Their texts in `notificationSettings`. */
export const SWITCH_COPY = {
  match_activities_push: 'matchAlerts',
  chat_messages: 'chat',
  join_requests: 'joinRequests',
  friend_requests: 'friendRequests',
  friend_suggestions: 'friendSuggestions',
  weekly_prompt: 'weeklyPrompt',
  smart_recommendations: 'recommendations',
} as const satisfies Record<NotificationSwitch, string>

export const HOUR_WINDOWS = {
  active: {
    enabled: 'active_hours_enabled',
    start: 'active_hours_start',
    end: 'active_hours_end',
    copy: 'activeHours',
  },
  focus: {
    enabled: 'focus_hours_enabled',
    start: 'focus_hours_start',
    end: 'focus_hours_end',
    copy: 'focusHours',
  },
} as const
export type WindowId = keyof typeof HOUR_WINDOWS

const wrapped = (hour: number) => ((hour % 24) + 24) % 24

export function formatHour(hour: number): string {
  return `${String(wrapped(hour)).padStart(2, '0')}:00`
}

/** One step of one edge. It leaps over the other edge, since a window of no length would mean all day or never. */
export function stepWindowHour(
  prefs: NotificationPrefs,
  id: WindowId,
  edge: 'start' | 'end',
  delta: 1 | -1,
): Partial<NotificationPrefs> {
  const { start, end } = HOUR_WINDOWS[id]
  const [moved, other] = edge === 'start' ? [start, end] : [end, start]
  const next = wrapped(prefs[moved] + delta)
  return { [moved]: next === prefs[other] ? wrapped(next + delta) : next }
}
