import { StyleSheet, View } from 'react-native'
import { useTranslation } from '../../i18n/i18n'
import type { MyActivity } from '../../services/records/myActivities'
import { Avatar } from '../../ui/Avatar'
import { activityTitle } from '../../ui/activityTypes'
import { Card } from '../../ui/Card'
import { inAppDirection } from '../../ui/isolated'
import { Text } from '../../ui/Text'
import { type Palette, spacing, textStart, useThemedStyles } from '../../ui/theme'
import { CardTitle } from './cardTexts'
import { LeaveButton } from './LeaveButton'

export interface RequestedRowProps {
  activity: MyActivity
  when: string
  onLeft(): Promise<void>
}

/** An activity whose host hasn't answered yet. */
export function RequestedRow({ activity, when, onLeft }: RequestedRowProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const { owner } = activity
  const host = t('activitiesTab.host', { name: owner.display_name || t('nearby.anonymous') })
  return (
    <Card style={styles.row}>
      <Avatar uri={owner.avatar_url} name={owner.display_name} size={36} />
      <View style={styles.texts}>
        <CardTitle>{activityTitle(t, activity)}</CardTitle>
        <Text style={styles.text}>{inAppDirection(`${when} · ${host}`)}</Text>
      </View>
      <View style={styles.end}>
        <Text style={styles.pending}>{t('activitiesTab.pending')}</Text>
        <LeaveButton pending activityId={activity.id} onLeft={onLeft} />
      </View>
    </Card>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    end: { alignItems: 'flex-end', flexGrow: 1, gap: spacing.xs },
    pending: { color: palette.warning, fontSize: 13, fontWeight: '700' },
    row: { alignItems: 'center', flexDirection: 'row', flexWrap: 'wrap' },
    text: { color: palette.muted, fontSize: 14, textAlign: textStart },
    texts: { flexBasis: 150, flexGrow: 1, flexShrink: 1, gap: 2 },
  })
