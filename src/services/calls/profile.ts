import { request } from '../client'
import type {
  Child,
  Interest,
  ParticipationStats,
  ProfilePatch,
  ProfileUpsert,
  TagKind,
  UserProfile,
} from '../records/profile'

export const ownProfileCalls = {
  upsertProfile: (profile: ProfileUpsert) =>
    request<null>('/api/v1/profiles', { method: 'POST', body: profile, repeats: true }),

  profileStats: () => request<ParticipationStats>('/api/v1/profiles/me/stats'),
}

export const profileCalls = {
  me: () => request<UserProfile>('/api/v1/profiles/me'),

  update: (changes: ProfilePatch) =>
    request<UserProfile>('/api/v1/profiles/me', { method: 'PATCH', body: changes, repeats: true }),

  children: () => request<{ children: Child[] }>('/api/v1/profiles/me/children'),

  /** Replaces the whole list. */
  saveChildren: (children: Pick<Child, 'age'>[]) =>
    request<{ children: Child[] }>('/api/v1/profiles/me/children', {
      method: 'PUT',
      body: { children: children.map(({ age }) => ({ age })) },
      repeats: true,
    }),

  interests: (kind: TagKind = 'activity') =>
    request<{ interests: Interest[] }>('/api/v1/profiles/me/interests', { query: { kind } }),

  suggestions: (kind: TagKind, language: string) =>
    request<{ suggestions: Interest[] }>('/api/v1/profiles/me/suggestions', {
      query: { kind, lang: language },
    }),

  /** Replaces the whole list and gives it as stored, with ids. */
  saveInterests: (tags: Omit<Interest, 'id'>[], kind: TagKind = 'activity') =>
    request<{ interests: Interest[] }>('/api/v1/profiles/me/interests', {
      method: 'PUT',
      body: { kind, interests: tags.map(({ label, activity_type = null }) => ({ label, activity_type })) },
      repeats: true,
    }),

  useGoogleAvatar: () =>
    request<null>('/api/v1/profiles/me/avatar/google', { method: 'POST', repeats: true }),

  deleteAvatar: () => request<null>('/api/v1/profiles/me/avatar', { method: 'DELETE', repeats: true }),
}
