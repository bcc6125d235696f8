import { request } from '../client'
import { path } from '../path'
import type {
  ActivityQr,
  AgainTemplate,
  CreatedIntent,
  Intent,
  IntentDraft,
  IntentPreview,
  IntentState,
  NearbyReply,
  SeasonalSuggestions,
  ShareTeaser,
} from '../records/activities'
import type { Id, Iso } from '../records/common'

export type NearbyQuery = {
  lat: number
  lng: number
  /** Where the position comes from. */
  origin: 'device' | 'ip' | 'last_known' | 'last_area' | 'fallback'
  radius_m: number
  limit?: number
  day_from: Iso
  day_to: Iso
  /** This or one group, not both. */
  friends_only?: true
  friend_group?: Id
}

export const activityCalls = {
  nearbyIntents: (query: NearbyQuery) => request<NearbyReply>('/api/v1/intents/nearby', { query }),

  /** What suits the season, the weather and the hour at a place. */
  seasonalSuggestions: (lat: number, lng: number, language: string) =>
    request<SeasonalSuggestions>('/api/v1/intents/seasonal-suggestions', {
      query: { lat, lng, lang: language },
    }),

  createIntent: (draft: IntentDraft) =>
    request<CreatedIntent>('/api/v1/intents', { method: 'POST', body: draft, changes: 'activities' }),

  getIntent: (activityId: Id) => request<IntentState>(path`/api/v1/intents/${activityId}`),

  deleteIntent: (activityId: Id) =>
    request<null>(path`/api/v1/intents/${activityId}`, { method: 'DELETE', repeats: true }),
}

export const againApi = {
  get: (activityId: Id) => request<AgainTemplate>(path`/api/v1/intents/${activityId}/again`),
}

export type ShareChannel =
  'system' | 'whatsapp' | 'sms' | 'facebook' | 'copy_link' | 'invite_card' | 'story' | 'qr'

export const activityQrApi = {
  qr: (activityId: Id) => request<ActivityQr>(path`/api/v1/intents/${activityId}/qr`),

  /** What somebody who isn't signed in may see. */
  teaser: (code: string) =>
    request<{ teaser: ShareTeaser }>(path`/api/v1/share/${code}`, { anonymous: true }),

  preview: (activityId: Id) =>
    request<{ activity: IntentPreview }>(path`/api/v1/intents/${activityId}/preview`),

  scan: (code: string) =>
    request<{ activity: { id: Id } }>('/api/v1/activity-qr/scan', { method: 'POST', body: { code } }),

  /** Only counts. Never fails. */
  shareEvent: async (activityId: Id, channel: ShareChannel): Promise<void> => {
    await request(path`/api/v1/intents/${activityId}/share-events`, {
      method: 'POST',
      body: { channel },
    }).catch(() => undefined)
  },
}

export const matchApi = {
  match: (activityId: Id, radiusM: number, limit = 50) =>
    request<{ matches: (Intent & { affinity: number })[] }>('/api/v1/intents/match', {
      method: 'POST',
      body: { intent_id: activityId, radius_m: radiusM, limit },
    }),
}
