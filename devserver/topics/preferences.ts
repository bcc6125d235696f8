/*
 * Keeps each user's notification and privacy choices and decides whether a message should stay
 * silent. Users who saved nothing share the default objects, and a save builds a new object with
 * the sent fields laid over the current ones, so the defaults are never written to. The returned
 * object lets other topics read the same choices.
 */
import type { NotificationPrefs, PrivacyPrefs } from '../../src/services/records/app'
import type { Id } from '../../src/services/records/common'
import { hourOf } from '../core/days.ts'
import { flag, optional, read, whole } from '../core/input.ts'
import type { World } from '../world'

/**
 * These defaults also define what a user may save: the PUT route takes its keys from here, and
 * expects a flag where the default is a boolean and an hour where it is a number.
 */
const NOTIFICATIONS: NotificationPrefs = {
  match_activities_push: true,
  chat_messages: true,
  join_requests: true,
  friend_requests: true,
  friend_suggestions: true,
  weekly_prompt: true,
  smart_recommendations: true,
  active_hours_enabled: false,
  active_hours_start: 9,
  active_hours_end: 21,
  focus_hours_enabled: false,
  focus_hours_start: 22,
  focus_hours_end: 7,
  focus_mode_active: false,
}
const PRIVACY: PrivacyPrefs = {
  suggest_me: true,
  show_presence: true,
  read_receipts: true,
  share_birthday: false,
}

const hour = whole(0, 23)

/** Whether a time lies in a window of hours, which may run over midnight. */
function isWithin(moment: number, zone: string, start: number, end: number): boolean {
  const now = hourOf(moment, zone)
  // From 22 to 7, the hours 23 and 3 are inside and 7 is outside. With equal start and end the
  // window is empty, not a whole day.
  return start <= end ? start <= now && now < end : start <= now || now < end
}

export function preferences(world: World) {
  const { http, clock } = world
  const notifications = world.keep(new Map<Id, NotificationPrefs>())
  const privacy = world.keep(new Map<Id, PrivacyPrefs>())
  // The zone from the last save of notifications. `wantsSilence` gets only an id, so it can't take
  // the zone from a request, and a user who travels keeps the old one until saving again.
  const zones = world.keep(new Map<Id, string>())

  const preferences = {
    notifications: (id: Id) => notifications.get(id) ?? NOTIFICATIONS,
    privacy: (id: Id) => privacy.get(id) ?? PRIVACY,
    /** No banner for a message now. */
    wantsSilence(id: Id): boolean {
      const wish = preferences.notifications(id)
      return (
        wish.focus_mode_active ||
        !wish.chat_messages ||
        (wish.focus_hours_enabled &&
          isWithin(clock.now(), zones.get(id) ?? 'UTC', wish.focus_hours_start, wish.focus_hours_end))
      )
    },
  }

  http.signedIn('GET /user/notifications', ({ user }) => preferences.notifications(user.id))
  http.signedIn('PUT /user/notifications', ({ user, body, zone }) => {
    const shape = Object.fromEntries(
      Object.entries(NOTIFICATIONS).map(([key, first]) => [
        key,
        optional<boolean | number>(typeof first === 'boolean' ? flag : hour),
      ]),
    )
    zones.set(user.id, zone)
    notifications.set(user.id, { ...preferences.notifications(user.id), ...read(body, shape) })
    return preferences.notifications(user.id)
  })

  http.signedIn('GET /user/privacy', ({ user }) => preferences.privacy(user.id))
  http.signedIn('PUT /user/privacy', ({ user, body }) => {
    const shape = {
      suggest_me: optional(flag),
      show_presence: optional(flag),
      read_receipts: optional(flag),
      share_birthday: optional(flag),
    }
    // The old choice is held on to so that friends are told only of a real change. Telling comes
    // after the save, when `privacy` already returns the new value.
    const before = preferences.privacy(user.id)
    privacy.set(user.id, { ...before, ...read(body, shape) })
    if (before.show_presence !== preferences.privacy(user.id).show_presence) world.friends.tellPresence(user)
    return preferences.privacy(user.id)
  })

  return preferences
}

export type Preferences = ReturnType<typeof preferences>
