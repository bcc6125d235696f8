import { StyleSheet, View } from 'react-native'
import { useTranslation } from '../i18n/i18n'
import { ArrowScrollRow } from '../ui/ArrowScrollRow'
import { activityVisual, CUSTOM_IDEA_ICON } from '../ui/activityTypes'
import { Chip } from '../ui/Chip'
import type { MciName } from '../ui/Glyph'
import { spacing } from '../ui/theme'
import { type CategoryCount, type CategoryKey, CUSTOM_CATEGORY, useCategoryLabel } from './kinds/categories'

export interface NearbyCategoriesProps {
  /** Null: all of them. */
  category: CategoryKey | null
  categories: readonly CategoryCount[]
  total: number
  onChange(category: CategoryKey | null): void
}

export function NearbyCategories({ category, categories, total, onChange }: NearbyCategoriesProps) {
  const { t } = useTranslation()
  const categoryLabel = useCategoryLabel()
  const chip = (key: CategoryKey | null, label: string, count: number, icon?: string) => (
    <Chip
      key={key}
      size="sm"
      icon={icon as MciName}
      label={t('ideas.withCount', { label, count })}
      accessibilityLabel={t('ideas.withCountA11y', { label, count })}
      selected={key === category}
      onPress={() => onChange(key === category ? null : key)}
    />
  )
  return (
    <View role="radiogroup" aria-label={t('ideas.title')}>
      <ArrowScrollRow contentContainerStyle={styles.chips}>
        {chip(null, t('nearby.filters.allActivities'), total)}
        {categories.map(({ key, count }) =>
          chip(
            key,
            categoryLabel(key),
            count,
            key === CUSTOM_CATEGORY ? CUSTOM_IDEA_ICON : activityVisual(key).icon,
          ),
        )}
      </ArrowScrollRow>
    </View>
  )
}

const styles = StyleSheet.create({ chips: { gap: spacing.sm, paddingVertical: spacing.xs } })
