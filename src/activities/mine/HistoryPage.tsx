import { memo, useDeferredValue } from 'react'
import { StyleSheet, View } from 'react-native'
import { dateText } from '../../i18n/dates'
import { useTranslation } from '../../i18n/i18n'
import type { HistoryEntry } from '../../services/records/myActivities'
import { activityTitle, useGivenTitles } from '../../ui/activityTypes'
import { inAppDirection } from '../../ui/isolated'
import { Text } from '../../ui/Text'
import { type Palette, textStart, useThemedStyles } from '../../ui/theme'
import { SHORT_DATE } from './activityTimes'

const NONE: HistoryEntry[] = []

/** What is over. */
export function HistoryPage({ history }: { history: HistoryEntry[] }) {
  // a long past must not hold up what is to come
  return <Entries entries={useDeferredValue(history, NONE)} />
}

const Entries = memo(function Entries({ entries }: { entries: HistoryEntry[] }) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const titles = useGivenTitles()
  return (
    <View>
      {entries.map(({ id, role, activity_type, at, people = 0 }) => {
        const part =
          role === 'host'
            ? t('activitiesTab.historyHost', { count: people })
            : t('activitiesTab.historyMember')
        return (
          <View key={`${role} ${id}`} style={styles.entry}>
            <Text style={styles.name}>{activityTitle(t, { activity_type, custom_title: titles[id] })}</Text>
            <Text style={styles.text}>{inAppDirection(`${part} · ${dateText(at, SHORT_DATE)}`)}</Text>
          </View>
        )
      })}
    </View>
  )
})

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    entry: { borderBottomWidth: 1, borderColor: palette.border, gap: 2, paddingVertical: 10 },
    name: { color: palette.text, fontSize: 16, fontWeight: '600', textAlign: textStart },
    text: { color: palette.muted, fontSize: 14, textAlign: textStart },
  })
