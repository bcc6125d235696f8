import { useRouter } from 'expo-router'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { useTranslation } from '../../i18n/i18n'
import { api } from '../../services/api'
import { errorMessage } from '../../services/errorMessage'
import type { MyActivity } from '../../services/records/myActivities'
import { activityTitle } from '../../ui/activityTypes'
import { Card } from '../../ui/Card'
import { Live } from '../../ui/Live'
import { openRoute } from '../../ui/openRoute'
import { showError } from '../../ui/popups'
import { spacing, usePalette } from '../../ui/theme'
import { useGuarded } from '../../ui/useGuarded'
import { isSettled } from '../changes/settled'
import { ActivityActionsMenu, type ActivityMenuAction } from './ActivityActionsMenu'
import { ActivityDetails } from './ActivityDetails'
import { ChatAction } from './ChatAction'
import { CardTitle, Fact, When } from './cardTexts'
import type { SharingSheet } from './SharingSheets'

export interface CreatedCardProps {
  activity: MyActivity
  when: string
  unread: number
  /** Whether the server asks somebody to take over when the user leaves; else that cancels the activity. */
  canHandOver: boolean
  /** The user steps down, and the members are being asked who takes over. */
  isHandedOver: boolean
  onShare(sheet: SharingSheet): void
  /** The server has taken the cancellation, or asks the members now who takes over. Never fails. */
  onCancelled(): Promise<void>
}

/** An activity that the user hosts. */
export function CreatedCard({
  activity,
  when,
  unread,
  canHandOver,
  isHandedOver,
  onShare,
  onCancelled,
}: CreatedCardProps) {
  const { t } = useTranslation()
  const palette = usePalette()
  const title = activityTitle(t, activity)
  const { participants, max_participants: max, status } = activity
  const cancel = useGuarded(async () => {
    try {
      await api.leaveAsHost(activity.id)
    } catch (error) {
      showError(errorMessage(t, error))
      if (!isSettled(error)) return
    }
    await onCancelled()
  })
  const actions = useActions(activity, canHandOver, onShare, () => void cancel.run())
  return (
    <Card>
      <View style={styles.header}>
        <View style={styles.title}>
          <CardTitle>{title}</CardTitle>
        </View>
        {cancel.busy ? (
          <ActivityIndicator color={palette.danger} aria-label={t('common.loading')} style={styles.busy} />
        ) : (
          <ActivityActionsMenu
            accessibilityLabel={t('activitiesTab.menuOpen', { title })}
            actions={actions}
          />
        )}
      </View>
      <When>{when}</When>
      <Fact icon="people-outline">{t('activitiesTab.members', { count: participants.length + 1, max })}</Fact>
      {status === 'pending_review' ? (
        <Fact icon="hourglass-outline">{t('activitiesTab.pending')}</Fact>
      ) : null}
      <Live style={!isHandedOver && styles.silent}>
        {isHandedOver ? <Fact icon="hourglass-outline">{t('activitiesTab.hostLeaveAsked')}</Fact> : null}
      </Live>
      <ActivityDetails activity={activity} />
      {participants.length > 0 || unread > 0 ? ( // who has left may have said why
        <View style={styles.actions}>
          <ChatAction activityId={activity.id} unread={unread} />
        </View>
      ) : null}
    </Card>
  )
}

function useActions(
  { id, status }: MyActivity,
  canHandOver: boolean,
  open: (sheet: SharingSheet) => void,
  cancel: () => void,
): ActivityMenuAction[] {
  const { t } = useTranslation()
  const router = useRouter()
  const isPublished = status === 'published'
  const all: (ActivityMenuAction | false)[] = [
    {
      key: 'qr',
      icon: 'qr-code-outline',
      label: t('activitiesTab.menuQr'),
      onPress: () => open('qr'),
    },
    isPublished && {
      key: 'share',
      icon: 'share-social-outline',
      label: t('share.a11y'),
      onPress: () => open('share'),
    },
    isPublished && {
      key: 'edit',
      icon: 'create-outline',
      label: t('activitiesTab.menuEdit'),
      onPress: () => openRoute(router, { pathname: '/activity-edit/[id]', params: { id } }),
    },
    {
      key: 'cancel',
      icon: canHandOver ? 'exit-outline' : 'trash-outline',
      label: t(canHandOver ? 'activitiesTab.hostLeave' : 'activitiesTab.menuCancel'),
      destructive: true,
      warning: canHandOver ? t('activitiesTab.hostLeaveWarning') : undefined,
      onPress: cancel,
    },
  ]
  return all.filter(action => action !== false)
}

const styles = StyleSheet.create({
  actions: { flexDirection: 'row' },
  busy: { height: 44, width: 44 },
  header: { alignItems: 'center', flexDirection: 'row', gap: spacing.sm },
  silent: { position: 'absolute' }, // there before its text, or nobody reads that aloud; without a gap of its own
  title: { flex: 1 },
})
