import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { dateText } from '../../i18n/dates'
import { useTranslation } from '../../i18n/i18n'
import { MAX_PER_DAY } from '../../nearby/days/dayLimits'
import type { ActivityLimits } from '../../services/records/activities'
import type { Day } from '../../services/records/common'
import type { MyActivity } from '../../services/records/myActivities'
import { Text } from '../../ui/Text'
import { type Palette, spacing, textStart, useThemedStyles } from '../../ui/theme'
import { groupByDay, relativeDay, SHORT_DATE } from './activityTimes'

export interface DayListProps {
  activities: readonly MyActivity[]
  at: number
  limits: ActivityLimits
  draw(activity: MyActivity): ReactNode
}

/** Activities under their days. */
export function DayList({ activities, at, limits, draw }: DayListProps) {
  return (
    <View style={styles.list}>
      {groupByDay(activities, at).map(({ day, items }) => (
        <View key={day} style={styles.list}>
          <DayHeader day={day} at={at} limits={limits} />
          {items.map(draw)}
        </View>
      ))}
    </View>
  )
}

/** With how many activities the user has on that day, of those that they may have. */
function DayHeader({ day, at, limits }: { day: Day; at: number; limits: ActivityLimits }) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const noon = `${day}T12:00:00`
  const near = relativeDay(day, at)
  const { per_day, max_per_day: max = MAX_PER_DAY } = limits
  const count = per_day?.[day] ?? 0
  const date = dateText(noon, { day: 'numeric', month: 'numeric' })
  return (
    <View style={styles.day}>
      <Text role="heading" style={styles.title}>
        {near ? t(`activitiesTab.${near}`) : dateText(noon, SHORT_DATE)}
      </Text>
      <Text style={[styles.count, count >= max && styles.full]}>
        {t('activitiesTab.dayCount', { count, max, date })}
      </Text>
    </View>
  )
}

const styles = StyleSheet.create({ list: { gap: spacing.md } })

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    count: { color: palette.muted, fontSize: 14 },
    day: {
      alignItems: 'baseline',
      columnGap: spacing.sm,
      flexDirection: 'row',
      flexWrap: 'wrap',
      justifyContent: 'space-between',
    },
    full: { color: palette.danger, fontWeight: '700' },
    title: { color: palette.text, fontSize: 17, fontWeight: '700', textAlign: textStart },
  })
