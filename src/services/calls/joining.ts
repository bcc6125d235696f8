import { request } from '../client'
import { path } from '../path'
import type { ChatMessage } from '../records/chat'
import type { ActivityType, Id, Iso, TravelMode } from '../records/common'
import type {
  DemandCount,
  FriendWish,
  HostOffer,
  JoinReply,
  JoinRequest,
  MeetupToRate,
  Nomination,
  WaitlistStatus,
  Wish,
  WishBody,
} from '../records/joining'

export const hostCalls = {
  myHostOffers: () => request<{ offers: HostOffer[] }>('/api/v1/intents/host-offers/mine'),

  respondHostOffer: (activityId: Id, accept: boolean) =>
    request<{ outcome: 'transferred' | 'declined' }>(path`/api/v1/intents/${activityId}/host/offer/respond`, {
      method: 'POST',
      body: { accept },
    }),

  /** Cancels an activity without members; from one with members the host steps down. */
  leaveAsHost: (activityId: Id) =>
    request<null>(path`/api/v1/intents/${activityId}/host/leave`, {
      method: 'POST',
      repeats: ['intent_not_found', 'not_allowed'], // it is gone, or has another host by now
    }),
}

export const joinApi = {
  list: () => request<{ incoming: JoinRequest[]; outgoing: JoinRequest[] }>('/api/v1/join-requests'),

  /** The user's own activities that an acceptance would cancel. */
  joinPreview: (activityId: Id) =>
    request<{ offers_to_cancel: { custom_title?: string | null; activity_type: ActivityType }[] }>(
      path`/api/v1/intents/${activityId}/join-preview`,
    ),

  requestJoin: (activityId: Id, replaceIds: Id[] = [], travelMode?: TravelMode) =>
    request<JoinReply>(path`/api/v1/intents/${activityId}/join`, {
      method: 'POST',
      body: {
        ...(replaceIds.length > 0 && { replace_conflict_ids: replaceIds }),
        ...(travelMode && { travel_mode: travelMode }),
      },
    }),

  joinWaitlist: (activityId: Id) =>
    request<{ position: number }>(path`/api/v1/intents/${activityId}/join`, {
      method: 'POST',
      body: { waitlist: true },
      repeats: true,
    }),

  leaveWaitlist: (activityId: Id) =>
    request<null>(path`/api/v1/intents/${activityId}/waitlist`, { method: 'DELETE', repeats: true }),

  waitlistStatus: (activityId: Id) => request<WaitlistStatus>(path`/api/v1/intents/${activityId}/waitlist`),

  respond: (activityId: Id, requestId: Id, action: 'accept' | 'decline') =>
    request<JoinRequest>(path`/api/v1/intents/${activityId}/respond`, {
      method: 'POST',
      body: { request_id: requestId, action },
    }),

  removeMember: (activityId: Id, memberId: Id) =>
    request<JoinRequest>(path`/api/v1/intents/${activityId}/members/${memberId}`, { method: 'DELETE' }),

  /** Withdraws a request that is still pending. */
  leave: (activityId: Id) =>
    request<JoinRequest>(path`/api/v1/intents/${activityId}/leave`, { method: 'POST', body: {} }),

  /** One page, oldest first: the newest, or the one before a message's `created_at`. */
  messages: (chatId: Id, before?: Iso) =>
    request<{ messages: ChatMessage[] }>(path`/api/v1/chats/${chatId}/messages`, { query: { before } }),
}

export const nominationsApi = {
  list: () => request<{ to_approve: Nomination[]; invitations: Nomination[] }>('/api/v1/nominations'),

  nominate: (activityId: Id, friendId: Id) =>
    request<null>(path`/api/v1/intents/${activityId}/nominations`, {
      method: 'POST',
      body: { friend_id: friendId },
      repeats: true,
    }),

  hostRespond: (nominationId: Id, action: 'approve' | 'decline') =>
    request<null>(path`/api/v1/nominations/${nominationId}/host-respond`, {
      method: 'POST',
      body: { action },
      changes: 'activities', // a yes makes room in a full one
      repeats: ['nomination_already_handled'],
    }),

  respond: (nominationId: Id, action: 'accept' | 'decline') =>
    request<null>(path`/api/v1/nominations/${nominationId}/respond`, {
      method: 'POST',
      body: { action },
      repeats: ['nomination_already_handled'],
    }),
}

export const wishesApi = {
  mine: () => request<{ wishes: Wish[] }>('/api/v1/wishes'),

  /** Takes the place of the user's wish of the same type. */
  create: (wish: WishBody) => request<Wish>('/api/v1/wishes', { method: 'POST', body: wish }),

  remove: (activityType: ActivityType) =>
    request<null>(path`/api/v1/wishes/${activityType}`, { method: 'DELETE', repeats: true }),

  friends: () => request<{ wishes: FriendWish[] }>('/api/v1/wishes/friends'),

  demand: (lat: number, lng: number) =>
    request<{ counts: DemandCount[] }>('/api/v1/wishes/demand', { query: { lat, lng } }),
}

export const meetupApi = {
  toRate: () => request<{ meetups: MeetupToRate[] }>('/api/v1/meetups/to-rate'),

  rate: (activityId: Id, userId: Id, rating: 'positive' | 'negative') =>
    request<null>(path`/api/v1/meetups/${activityId}/rate`, {
      method: 'POST',
      body: { rated_user_id: userId, rating },
      repeats: true,
    }),
}
