import { textIfKnown, useTranslation } from '../../i18n/i18n'
import type { ActivityType, IntentCategory } from '../../services/records/common'
import { ACTIVITIES, isKnownActivity } from '../../ui/activityTypes'

/** One of the known types, or "custom" for all the others. */
export type CategoryKey = string
export const CUSTOM_CATEGORY = 'custom'

export interface CategoryCount {
  key: CategoryKey
  count: number
}

interface Categorised {
  activity_type: ActivityType
  intent_category?: IntentCategory
}

export function categoryOf({ activity_type, intent_category }: Categorised): CategoryKey {
  if (intent_category === 'community_volunteer' || activity_type === 'community') return 'community'
  if (intent_category === 'volunteer') return 'volunteer'
  return isKnownActivity(activity_type) ? activity_type : CUSTOM_CATEGORY
}

/** Without a key: all of them. */
export function inCategory<T extends Categorised>(items: readonly T[], key: CategoryKey | null): T[] {
  return items.filter(item => key === null || categoryOf(item) === key)
}

const RANK = new Map<string, number>([...ACTIVITIES, CUSTOM_CATEGORY].map((key, place) => [key, place]))

/** Each category that occurs, the most frequent first. */
export function categoryCounts(items: readonly Categorised[]): CategoryCount[] {
  const counts = new Map<CategoryKey, number>()
  for (const item of items) {
    const key = categoryOf(item)
    counts.set(key, (counts.get(key) ?? 0) + 1)
  }
  return [...counts]
    .map(([key, count]) => ({ key, count }))
    .sort((a, b) => b.count - a.count || RANK.get(a.key)! - RANK.get(b.key)!)
}

export function useCategoryLabel(): (key: CategoryKey) => string {
  const { t } = useTranslation()
  return key =>
    key === CUSTOM_CATEGORY ? t('nearby.filters.otherActivities') : (textIfKnown(`activities.${key}`) ?? key)
}
