import { startText } from '../activities/changes/changeTexts'
import { readMyActivities } from '../activities/mine/readMyActivities'
import { markRoomRead, markRoomUnread, refreshUnreadChats } from '../chat/unread/unreadChats'
import { t } from '../i18n/i18n'
import type { Stop } from '../platform/once'
import type { Id, Person } from '../services/records/common'
import type { ServerEvents } from '../services/records/socket'
import { activityTitle, givenTitle } from '../ui/activityTypes'
import { checkHostOffers } from './hostOffers'
import { hrefToString } from './hrefToString'
import { bannerDedupe, presentAppBanner, presentChatBanner } from './notifications/banners'
import { routeForNotification } from './notifications/taps'
import { presentUnpushed } from './notifications/unpushed'
import type { LiveState } from './realtime/liveState'
import { type AppSocket, listen } from './realtime/socket'
import { promptWishMatched } from './wishMatched'

/** A request doesn't tell the title that somebody gave, nor when it begins. */
async function joinedActivity(intentId: Id) {
  const { joined } = await readMyActivities()
  return joined.find(({ id }) => id === intentId)
}

/** What the server tells, and what this app makes of it wherever the user is. Screens listen for more. */
export function eventHandlers(live: LiveState, userId: Id | null) {
  const nameOf = ({ display_name }: Pick<Person, 'display_name'>) =>
    display_name || t('notifications.someone')
  const reload = () => void live.reload()
  const activityChanged = () => {
    live.bumpActivities()
    reload()
  }

  return {
    'join_request:new'(request) {
      live.upsert(request)
      const asksMe = request.owner.id === userId && request.status === 'pending'
      if (!asksMe || !bannerDedupe.shouldShow('join_request:new')) return
      presentAppBanner({
        id: `join-${request.id}`,
        title: `${t('join.bannerTitle')} · ${activityTitle(t, { ...request, custom_title: givenTitle(request.intent_id) })}`,
        body: t('join.wantsToJoin', { name: nameOf(request.requester) }),
        href: '/activities',
      })
    },
    'join_request:updated'(request) {
      const { id, intent_id, status } = request
      const waited = live.get().outgoing.some(mine => mine.id === id && mine.status === 'pending')
      live.upsert(request)
      if (request.requester.id === userId) live.bumpActivities() // whoever gets in is told the exact place, and the members are others
      if (!waited || status !== 'accepted') return
      void presentUnpushed({ type: 'join_request:accepted', intent_id, room_id: intent_id }, async () => ({
        title: activityTitle(t, (await joinedActivity(intent_id).catch(() => undefined)) ?? request),
        body: t('activityPreview.status_member'),
        toldOn: `/activity/${intent_id}`,
      }))
    },

    'group:member_joined': reload,
    'group:member_left': reload,
    'group:member_kicked'({ room_id, user_id }) {
      if (user_id === userId) markRoomRead(room_id)
      reload()
    },
    'chat:cleared': reload,
    chat_session_closed({ room_id }) {
      markRoomRead(room_id) // nobody can open it any more
      reload()
    },

    'intent:updated'({ intent_id }) {
      activityChanged()
      void presentUnpushed({ type: 'intent:updated', intent_id }, async () => {
        const activity = await joinedActivity(intent_id)
        return (
          activity && {
            title: activityTitle(t, activity),
            body: t('notifications.activityChanged', { when: startText(t, activity.starts_at, 'short') }),
          }
        )
      })
    },
    'intent:reschedule_request': activityChanged,
    'intent:suggestion': activityChanged,
    'intent:suggestion_updated': activityChanged,
    'intent:host_changed'() {
      activityChanged()
      void refreshUnreadChats() // whoever was the host has left the chat
    },
    'intent:auto_cancelled': live.autoCancel,
    'intent:host_offer': offer => void checkHostOffers(offer),
    'meetup:ended'(ended) {
      live.endMeetup(ended)
      activityChanged() // questions about it go too
    },

    'waitlist:seat_open'(seat) {
      const { intent_id } = seat
      if (!bannerDedupe.shouldShow(`waitlist:seat_open:${intent_id}`)) return
      presentAppBanner({
        id: `waitlist-${intent_id}`,
        title: t('waitlist.seatTitle'),
        body: t('waitlist.seatBody', { activity: activityTitle(t, seat) }),
        href: hrefToString(routeForNotification({ type: 'waitlist:seat_open', intent_id }) ?? '/'),
      })
    },
    'wish:matched'(match) {
      if (bannerDedupe.shouldShow(`wish:matched:${match.intent_id}`)) void promptWishMatched(match)
    },

    'friend:request'({ from }) {
      live.bumpFriends()
      if (!bannerDedupe.shouldShow('friend:request')) return
      presentAppBanner({
        id: `friend-${from.id}-${Date.now()}`,
        title: t('friendRequests.bannerTitle'),
        body: t('friendRequests.banner', { name: nameOf(from) }),
        href: '/friends',
      })
    },
    'friend:accepted'({ friend }) {
      live.bumpFriends()
      if (!bannerDedupe.shouldShow('friend:accepted')) return
      presentAppBanner({
        id: `friend-ok-${friend.id}-${Date.now()}`,
        title: t('friendRequests.acceptedTitle'),
        body: t('friendRequests.accepted', { name: nameOf(friend) }),
        href: '/friends',
      })
    },

    // whoever bumped phones with others may have closed that window before the last of them connected
    'handshake:connected': live.bumpFriends,

    'chat:notify'(notice) {
      markRoomUnread(notice.room_id)
      presentChatBanner(notice, t('notifications.someone'))
    },
    'app:notice'({ key, title, body, type, data }) {
      if (type === 'intent_moderated') live.bumpActivities() // it no longer waits for its review
      if (!bannerDedupe.shouldShow(key)) return
      const href = hrefToString(routeForNotification(data ?? { type }) ?? '/')
      presentAppBanner({ id: `${key}-${Date.now()}`, title, body, href })
    },
  } satisfies Partial<ServerEvents>
}

export function listenToEvents(socket: AppSocket, live: LiveState, userId: Id | null): Stop {
  return listen(socket, eventHandlers(live, userId))
}
