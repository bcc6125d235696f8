import type { ActivityType } from '../../services/records/common'
import type { KnownActivity } from '../../ui/activityTypes'
import type { MciName } from '../../ui/Glyph'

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

/** Where somebody wants to be. */
export type SettingFilter = Exclude<IdeaSetting, 'both'>

export const SETTING_FILTERS = [
  { key: 'indoor', icon: 'home-city-outline' },
  { key: 'outdoor', icon: 'pine-tree' },
] as const satisfies readonly { key: SettingFilter; icon: MciName }[]

function fits({ id }: Idea, setting: SettingFilter): boolean {
  return IDEA_SETTING[id] === 'both' || IDEA_SETTING[id] === setting
}

/** The chosen one stays whatever the setting is, or nobody could see what is chosen. */
export function ideasForSetting(
  ideas: readonly Idea[],
  setting: SettingFilter | null,
  selectedId: IdeaId | null,
): Idea[] {
  return ideas.filter(idea => idea.id === selectedId || (setting !== null && fits(idea, setting)))
}

/** The same for activity types. One that no idea covers may be done anywhere. */
export function typesForSetting(
  types: readonly ActivityType[],
  setting: SettingFilter | null,
  selected: ActivityType | null,
): ActivityType[] {
  return types.filter(type => {
    if (type === selected) return true
    if (setting === null) return false
    const ideas = IDEAS.filter(idea => idea.activity === type)
    return ideas.length === 0 || ideas.some(idea => fits(idea, setting))
  })
}

/** All of them, those that are recommended first. */
export function orderIdeas(recommended: readonly string[]): Idea[] {
  const first = recommended.flatMap(id => IDEAS.find(idea => idea.id === id) ?? [])
  return [...new Set([...first, ...IDEAS])]
}

export function ideaFor(activity: ActivityType | null, kind: ActivityKind): IdeaId | null {
  return IDEAS.find(idea => idea.activity === activity && idea.kind === kind)?.id ?? null
}
