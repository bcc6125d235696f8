import { useRouter } from 'expo-router'
import { StyleSheet, View } from 'react-native'
import { useTranslation } from '../../i18n/i18n'
import type { MyActivities, MyActivity } from '../../services/records/myActivities'
import { activityTitle } from '../../ui/activityTypes'
import { Card } from '../../ui/Card'
import { openRoute } from '../../ui/openRoute'
import { Text } from '../../ui/Text'
import { type Palette, spacing, textStart, useThemedStyles } from '../../ui/theme'
import { ActivityDetails } from './ActivityDetails'
import { CardAction } from './CardAction'
import { ChatAction } from './ChatAction'
import { CardTitle, Host, When } from './cardTexts'
import { LeaveButton } from './LeaveButton'
import type { SharingSheet } from './SharingSheets'

export interface JoinedCardProps {
  activity: MyActivity
  when: string
  unread: number
  /** What became of the user's own suggestion to change it. */
  suggestion?: NonNullable<MyActivities['my_suggestions']>[number]['status']
  onShare(sheet: SharingSheet): void
  onLeft(): Promise<void>
  onNominate(): void
}

/** An activity that the user takes part in. */
export function JoinedCard({
  activity,
  when,
  unread,
  suggestion,
  onShare,
  onLeft,
  onNominate,
}: JoinedCardProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const router = useRouter()
  const { id } = activity
  return (
    <Card>
      <CardTitle>{activityTitle(t, activity)}</CardTitle>
      <When>{when}</When>
      <Host owner={activity.owner} />
      <ActivityDetails activity={activity} onShare={onShare} />
      {suggestion && suggestion !== 'withdrawn' ? (
        <Text style={styles.suggestion}>{t(`suggest.${suggestion}`)}</Text>
      ) : null}
      <View style={styles.actions}>
        <ChatAction activityId={id} unread={unread} />
        {suggestion === 'pending' ? null : (
          <CardAction
            icon="bulb-outline"
            label={t('suggest.button')}
            onPress={() =>
              openRoute(router, { pathname: '/activity-edit/[id]', params: { id, mode: 'suggest' } })
            }
          />
        )}
        {activity.can_nominate ? (
          <CardAction mci="handshake-outline" label={t('nominations.suggest')} onPress={onNominate} />
        ) : null}
        <LeaveButton activityId={id} onLeft={onLeft} />
      </View>
    </Card>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    actions: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.sm },
    suggestion: { color: palette.muted, fontSize: 14, textAlign: textStart },
  })
