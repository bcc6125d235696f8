import type { Translate } from '../i18n/i18n'
import type { Id } from '../services/records/common'
import { onSignOut } from '../services/resets'
import { createStore } from '../services/store'

export interface ActivityVisual {
  glyph: string
  color: string
  /** A name of the Material Design Icons community set. */
  icon: string
}

export const ACTIVITY_VISUALS = {
  coffee: { glyph: '☕', color: '#8D5524', icon: 'coffee' },
  walk: { glyph: '🚶', color: '#2E7D32', icon: 'walk' },
  running: { glyph: '🏃', color: '#E65100', icon: 'run-fast' },
  sports: { glyph: '⚽', color: '#1565C0', icon: 'soccer' },
  food: { glyph: '🍽️', color: '#C62828', icon: 'silverware-fork-knife' },
  study: { glyph: '📚', color: '#6A1B9A', icon: 'book-open-variant' },
  beach: { glyph: '🏖️', color: '#00838F', icon: 'beach' },
  games: { glyph: '🎲', color: '#AD1457', icon: 'dice-multiple' },
  beer: { glyph: '🍺', color: '#B26A00', icon: 'glass-mug-variant' },
  dancing: { glyph: '💃', color: '#C2185B', icon: 'dance-ballroom' },
  hike: { glyph: '🥾', color: '#33691E', icon: 'hiking' },
  community: { glyph: '🤝', color: '#00695C', icon: 'handshake' },
  volunteer: { glyph: '❤️', color: '#D81B60', icon: 'hand-heart' },
  hot_chocolate: { glyph: '🍫', color: '#5D4037', icon: 'cup' },
  concert: { glyph: '🎤', color: '#4527A0', icon: 'microphone-variant' },
  gaming: { glyph: '🎮', color: '#283593', icon: 'gamepad-variant' },
  festival: { glyph: '🎪', color: '#BF360C', icon: 'ferris-wheel' },
  happening: { glyph: '🎉', color: '#EF6C00', icon: 'party-popper' },
  camping: { glyph: '⛺', color: '#1B5E20', icon: 'tent' },
} as const satisfies Record<string, ActivityVisual>

export type KnownActivity = keyof typeof ACTIVITY_VISUALS

/** In this order, which also breaks ties where types are ranked. */
export const ACTIVITIES = Object.keys(ACTIVITY_VISUALS) as KnownActivity[]

/** For types that the server knows and this version doesn't. */
export const DEFAULT_ACTIVITY_VISUAL: ActivityVisual = { glyph: '📍', color: '#5B4BDB', icon: 'map-marker' }
export const CUSTOM_IDEA_ICON = 'creation'

export function isKnownActivity(id: string): id is KnownActivity {
  return Object.hasOwn(ACTIVITY_VISUALS, id)
}

export function activityVisual(id: string): ActivityVisual {
  return isKnownActivity(id) ? ACTIVITY_VISUALS[id] : DEFAULT_ACTIVITY_VISUAL
}

/** The type of activities that have a title of their own. */
export const CUSTOM_ACTIVITY = 'custom'

export function activityTitle(
  t: Translate,
  activity: { activity_type: string; custom_title?: string | null },
): string {
  const { activity_type, custom_title } = activity
  if (custom_title != null) return custom_title
  if (activity_type === CUSTOM_ACTIVITY) return t('activityPreview.title') // nobody has told which
  return isKnownActivity(activity_type) ? t(`activities.${activity_type}`) : activity_type
}

/** By the activities' ids. Chats, ratings and history tell an activity's type alone. */
const givenTitles = createStore<Readonly<Record<Id, string>>>({})
onSignOut(givenTitles.reset)

export const useGivenTitles = givenTitles.use
export const givenTitle = (id: Id): string | undefined => givenTitles.get()[id]

/** For whoever reads the user's activities. */
export function rememberTitles(activities: readonly { id: Id; custom_title?: string | null }[]): void {
  const known = givenTitles.get()
  if (activities.every(({ id, custom_title }) => (custom_title ?? undefined) === known[id])) return
  const titles = { ...known }
  for (const { id, custom_title } of activities) {
    if (custom_title) titles[id] = custom_title
    else delete titles[id]
  }
  givenTitles.set(titles)
}
