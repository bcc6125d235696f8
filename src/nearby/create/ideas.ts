import type { KnownActivity } from '../../ui/activityTypes'

/** The ordinary kind is a meetup; the others are announced as community work. */
export type ActivityKind = 'meetup' | 'community' | 'volunteer'

export type IdeaSetting = 'indoor' | 'outdoor' | 'both'

/** In this order wherever nothing recommends another. An idea is named after its activity type. */
export const IDEAS = [
  { id: 'coffee', emoji: '☕', activity: 'coffee', kind: 'meetup' },
  { id: 'hot_chocolate', emoji: '🍫', activity: 'hot_chocolate', kind: 'meetup' },
  { id: 'beer', emoji: '🍺', activity: 'beer', kind: 'meetup' },
  { id: 'running', emoji: '🏃', activity: 'running', kind: 'meetup' },
  { id: 'hike', emoji: '🥾', activity: 'hike', kind: 'meetup' },
  { id: 'dancing', emoji: '💃', activity: 'dancing', kind: 'meetup' },
  { id: 'study', emoji: '📚', activity: 'study', kind: 'meetup' },
  { id: 'community', emoji: '🤝', activity: 'community', kind: 'community' },
  { id: 'volunteer', emoji: '❤️', activity: 'volunteer', kind: 'volunteer' },
  { id: 'concert', emoji: '🎤', activity: 'concert', kind: 'meetup' },
  { id: 'gaming', emoji: '🎮', activity: 'gaming', kind: 'meetup' },
  { id: 'festival', emoji: '🎪', activity: 'festival', kind: 'meetup' },
  { id: 'happening', emoji: '🎉', activity: 'happening', kind: 'meetup' },
  { id: 'camping', emoji: '⛺', activity: 'camping', kind: 'meetup' },
] as const satisfies readonly { id: string; emoji: string; activity: KnownActivity; kind: ActivityKind }[]

export type Idea = (typeof IDEAS)[number]
export type IdeaId = Idea['id']

export const IDEA_SETTING: Record<IdeaId, IdeaSetting> = {
  coffee: 'indoor',
  hot_chocolate: 'indoor',
  beer: 'indoor',
  running: 'outdoor',
  hike: 'outdoor',
  dancing: 'indoor',
  study: 'indoor',
  community: 'both',
  volunteer: 'both',
  concert: 'both',
  gaming: 'indoor',
  festival: 'outdoor',
  happening: 'both',
  camping: 'outdoor',
}
