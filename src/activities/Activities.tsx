import { useRouter } from 'expo-router'
import { type ReactNode, useMemo, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useSharedValue } from 'react-native-reanimated'
import { useBlockedPeople } from '../account/safety/blockedPeople'
import { weekdayTimeText } from '../i18n/dates'
import { currentLanguage, isRTLLanguage, useTranslation } from '../i18n/i18n'
import type { Id } from '../services/records/common'
import type { JoinRequest } from '../services/records/joining'
import type { MyActivities, MyActivity } from '../services/records/myActivities'
import { useActiveIntent } from '../shell/realtime/activeIntent'
import { useRealtime } from '../shell/realtime/realtime'
import { activityTitle } from '../ui/activityTypes'
import { Card } from '../ui/Card'
import { EmptyState } from '../ui/EmptyState'
import type { IconName } from '../ui/Glyph'
import { NotLoaded } from '../ui/NotLoaded'
import { openRoute } from '../ui/openRoute'
import { Screen } from '../ui/Screen'
import { SegmentTabs } from '../ui/SegmentTabs'
import { SwipePager } from '../ui/SwipePager'
import { Text } from '../ui/Text'
import { useTabBarSpace } from '../ui/tabBar'
import { type Palette, spacing, textStart, useThemedStyles } from '../ui/theme'
import { useRefresh } from '../ui/useRefresh'
import { useRowsMoved } from '../ui/useRowsMoved'
import { useUntilLeft } from '../ui/useUntilLeft'
import { RescheduleDecisionCard } from './changes/RescheduleDecisionCard'
import { SuggestionsCard } from './changes/SuggestionsCard'
import { splitActive, whenText } from './mine/activityTimes'
import { CreatedCard } from './mine/CreatedCard'
import { DayList } from './mine/DayList'
import { HistoryPage } from './mine/HistoryPage'
import { JoinedCard } from './mine/JoinedCard'
import type { ShownActivities } from './mine/myActivities'
import { RequestedRow } from './mine/RequestedRow'
import { type SharingSheet, SharingSheets } from './mine/SharingSheets'
import { useMyActivities } from './mine/useMyActivities'
import { JoinRequestsPanel } from './requests/JoinRequestsPanel'
import { NominateFriendModal, type NominationTarget } from './requests/NominateFriendModal'
import { NominationsPanel } from './requests/NominationsPanel'

const SEGMENTS = [
  { key: 'upcoming', icon: 'today-outline', empty: 'emptyCreated' },
  { key: 'joined', icon: 'checkmark-done-circle-outline', empty: 'emptyJoined' },
  { key: 'history', icon: 'time-outline', empty: 'emptyHistory' },
] as const satisfies { key: string; icon: IconName; empty: string }[]
type Segment = (typeof SEGMENTS)[number]['key']

const NOTHING: MyActivities = { created: [], joined: [], history: [], limits: { per_day: {} } }

const without = <Item extends { id: string }>(list: Item[] = [], id: string) =>
  list.filter(one => one.id !== id)

/** Everything that the user hosts, joined, asked for or finished, and what waits for their answer. */
export function Activities() {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const { activities, shown } = useMyActivities()
  const { refresh: loadRequests } = useRealtime()
  /** What has become of the user's last answer, until they do something else. */
  const [notice, setNotice] = useUntilLeft('')
  const clearNotice = () => setNotice('')
  const { refreshing, onRefresh } = useRefresh(() => {
    clearNotice()
    return Promise.all([activities.load(), loadRequests()])
  })
  const activeIntent = useActiveIntent()
  const [nominating, setNominating] = useState<NominationTarget | null>(null)
  const [sharing, setSharing] = useState<{ id: Id; sheet: SharingSheet } | null>(null)
  const paddingBottom = useTabBarSpace()

  const { mine, at, savedAt, unread, handedOver, error } = shown
  const {
    created,
    joined,
    my_suggestions,
    reschedule_pending = [],
    suggestions_pending = [],
  } = mine ?? NOTHING
  const hosted = useMemo(() => splitActive(created, at), [created, at])
  const others = useMemo(() => splitActive(joined, at), [joined, at])

  const blocked = useBlockedPeople(created.some(({ participants }) => participants.length > 0))
  /** Whom the user has blocked is not asked to take over. */
  const canHandOver = ({ participants }: MyActivity) => participants.some(({ id }) => !blocked?.has(id))

  const unreadOf = ({ id, unread: before = 0 }: MyActivity) => before + (unread[id] ?? 0)
  const drawCreated = (activity: MyActivity) => (
    <CreatedCard
      key={activity.id}
      activity={activity}
      when={whenText(t, activity, at)}
      unread={unreadOf(activity)}
      canHandOver={canHandOver(activity)}
      isHandedOver={handedOver.includes(activity.id)}
      onShare={sheet => setSharing({ id: activity.id, sheet })}
      onCancelled={async () => {
        clearNotice()
        const isGone = !canHandOver(activity) // else the user hosts it until one of them takes over
        if (!isGone) activities.handOver(activity.id)
        await activities.settled(now => (isGone ? { created: without(now.created, activity.id) } : {}))
        await activeIntent.refresh().catch(() => undefined) // it ends by itself, at the latest with its time
      }}
    />
  )
  const drawJoined = (activity: MyActivity) => (
    <JoinedCard
      key={activity.id}
      activity={activity}
      when={whenText(t, activity, at)}
      unread={unreadOf(activity)}
      suggestion={my_suggestions?.find(({ intent_id }) => intent_id === activity.id)?.status}
      onShare={sheet => setSharing({ id: activity.id, sheet })}
      onLeft={() => {
        clearNotice()
        return activities.settled(now => ({ joined: without(now.joined, activity.id) }))
      }}
      onNominate={() =>
        setNominating({
          id: activity.id,
          ownerId: activity.owner.id,
          memberIds: activity.participants.map(({ id }) => id),
          title: activityTitle(t, activity),
        })
      }
    />
  )
  const drawRequested = (activity: MyActivity) => (
    <RequestedRow
      key={activity.id}
      activity={activity}
      when={whenText(t, activity, at)}
      onLeft={() => {
        clearNotice()
        return activities.settled(now => ({ requested: without(now.requested, activity.id) }))
      }}
    />
  )

  // a double tap on the last answer isn't meant for the next question
  const untouchable = useRowsMoved([
    ...reschedule_pending.map(({ intent_id }) => intent_id),
    ...suggestions_pending.map(({ id }) => id),
  ])

  const shared = [...created, ...joined].find(({ id }) => id === sharing?.id)
  if (sharing && !shared) setSharing(null) // else it would open again with the activity, whenever that comes back
  const aboutOf = (request: JoinRequest) => {
    const activity = created.find(({ id }) => id === request.intent_id)
    if (!activity) return activityTitle(t, request)
    return `${activityTitle(t, activity)} · ${whenText(t, activity, at)}`
  }

  return (
    <Screen title={t('activitiesTab.title')} scroll refreshing={refreshing} onRefresh={onRefresh}>
      {hosted.now.length + others.now.length > 0 ? (
        <>
          <View style={styles.nowHeader}>
            <View style={styles.dot} />
            <Text role="heading" style={styles.nowTitle}>
              {t('activitiesTab.activeNow')}
            </Text>
          </View>
          {hosted.now.map(drawCreated)}
          {others.now.map(drawJoined)}
        </>
      ) : null}
      <JoinRequestsPanel aboutOf={aboutOf} onAnswer={clearNotice} />
      <Segments
        shown={shown}
        created={hosted.rest}
        joined={others.rest}
        drawCreated={drawCreated}
        drawJoined={drawJoined}
        drawRequested={drawRequested}
      >
        <View style={[styles.waiting, untouchable]}>
          <Text style={styles.note}>{t('activitiesTab.limitNote')}</Text>
          {reschedule_pending.map(decision => (
            <Card key={decision.intent_id}>
              <RescheduleDecisionCard decision={decision} onDone={setNotice} />
            </Card>
          ))}
          <SuggestionsCard
            suggestions={suggestions_pending}
            titleOf={intentId => {
              const activity = created.find(({ id }) => id === intentId)
              return activity ? activityTitle(t, activity) : ''
            }}
            onDone={(text, id) => {
              setNotice(text)
              void activities.settled(now => ({ suggestions_pending: without(now.suggestions_pending, id) }))
              void loadRequests() // those to join end with the activity, and it may have another time now
            }}
          />
          {notice ? (
            <Text aria-live="polite" style={styles.notice}>
              {notice}
            </Text>
          ) : null}
          <NominationsPanel
            whenOf={({ intent }) => whenText(t, intent, at || Date.now())}
            onAnswer={clearNotice}
            onJoined={() => void activities.load()}
          />
        </View>
        {savedAt === null ? null : (
          <Card aria-live="polite">
            <Text style={styles.text}>
              {t('activitiesTab.offline', {
                time: weekdayTimeText(savedAt),
              })}
            </Text>
          </Card>
        )}
        {mine ? null : <NotLoaded error={error} load={activities.load} />}
      </Segments>
      {sharing && shared ? (
        <SharingSheets
          activity={shared}
          open={sharing.sheet}
          onChange={sheet => setSharing(sheet && { id: shared.id, sheet })}
        />
      ) : null}
      <NominateFriendModal activity={nominating} onClose={() => setNominating(null)} />
      <View style={{ paddingBottom }} />
    </Screen>
  )
}

interface SegmentsProps {
  shown: ShownActivities
  created: MyActivity[]
  joined: MyActivity[]
  drawCreated(activity: MyActivity): ReactNode
  drawJoined(activity: MyActivity): ReactNode
  drawRequested(activity: MyActivity): ReactNode
  /** Stands between the tabs and their pages. */
  children: ReactNode
}

/** What doesn't happen now, on three pages. */
function Segments({
  shown,
  created,
  joined,
  drawCreated,
  drawJoined,
  drawRequested,
  children,
}: SegmentsProps) {
  const { t } = useTranslation()
  const router = useRouter()
  const rtl = isRTLLanguage(currentLanguage())
  const [selected, setSelected] = useState<Segment>('upcoming')
  const position = useSharedValue(rtl ? SEGMENTS.length - 1 : 0)

  const { mine, at } = shown
  const { requested = [], history, limits } = mine ?? NOTHING
  const registered = [...joined, ...requested]
  const counts = { upcoming: created.length, joined: registered.length, history: history.length }
  const days = { at, limits }
  const lists: Record<Segment, ReactNode> = {
    upcoming: created.length > 0 && <DayList {...days} activities={created} draw={drawCreated} />,
    joined: registered.length > 0 && (
      <DayList
        {...days}
        activities={registered}
        draw={activity => (requested.includes(activity) ? drawRequested(activity) : drawJoined(activity))}
      />
    ),
    history: history.length > 0 && <HistoryPage history={history} />,
  }
  const toCreate = { label: t('activitiesTab.toCreate'), onPress: () => openRoute(router, '/create') }
  return (
    <>
      <SegmentTabs
        rtl={rtl}
        position={position}
        selected={selected}
        onSelect={key => setSelected(key as Segment)}
        tabs={SEGMENTS.map(({ key, icon }) => ({
          key,
          icon,
          label: t(`activitiesTab.tab_${key}`),
          count: counts[key],
        }))}
      />
      {children}
      {mine ? (
        <SwipePager
          rtl={rtl}
          position={position}
          gap={spacing.md}
          index={SEGMENTS.findIndex(({ key }) => key === selected)}
          onIndexChange={index => setSelected(SEGMENTS[index]?.key ?? 'upcoming')}
          pages={SEGMENTS.map(({ key, icon, empty }) => ({
            key,
            content: lists[key] || (
              <EmptyState icon={icon} text={t(`activitiesTab.${empty}`)} action={toCreate} />
            ),
          }))}
        />
      ) : null}
    </>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    dot: { backgroundColor: palette.live, borderRadius: 5, height: 10, width: 10 },
    note: { color: palette.muted, fontSize: 13, textAlign: textStart },
    notice: { color: palette.primary, fontSize: 15, fontWeight: '600', textAlign: textStart },
    nowHeader: { alignItems: 'center', flexDirection: 'row', gap: spacing.sm },
    nowTitle: { color: palette.text, fontSize: 18, fontWeight: '700', textAlign: textStart },
    text: { color: palette.text, fontSize: 15, textAlign: textStart },
    waiting: { gap: spacing.md },
  })
