import { useCallback, useEffect, useState } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { useAppLock } from '../../account/appLock'
import { useTranslation } from '../../i18n/i18n'
import { usePrimer } from '../../location/primerQueue'
import { invalidateRecentGets } from '../../services/recentGets'
import type { Id } from '../../services/records/common'
import type { MyActivity } from '../../services/records/myActivities'
import { InAppBanner } from '../../shell/notifications/InAppBanner'
import { setLiveModal, useLiveModal } from '../../shell/realtime/liveModal'
import { useRealtime } from '../../shell/realtime/realtime'
import { useReducedMotion } from '../../ui/accessibility'
import { Button } from '../../ui/Button'
import { ErrorPopupHost } from '../../ui/ErrorPopupHost'
import { Glyph } from '../../ui/Glyph'
import { Modal } from '../../ui/Modal'
import { useTurn } from '../../ui/openWindows'
import { RemoveButton } from '../../ui/RemoveButton'
import { useSides } from '../../ui/sides'
import { Text } from '../../ui/Text'
import { type Palette, spacing, useThemedStyles } from '../../ui/theme'
import { useFresh } from '../../ui/useFresh'
import { nextNewsIn } from '../mine/activityTimes'
import { ActiveMeetupCard } from './ActiveMeetupCard'
import { createLiveMeetups } from './liveMeetups'

const close = () => setLiveModal(null)

/** The map of the meetup that happens now, above all tabs. */
export function LiveActivityModal({ myUserId }: { myUserId: Id }) {
  const { t } = useTranslation()
  const still = useReducedMotion()
  const activity = useShownActivity(myUserId)
  return (
    <Modal
      visible={activity !== undefined}
      aria-label={t('liveMap.title')}
      statusBarTranslucent
      animationType={still ? 'none' : 'slide'}
      onRequestClose={close}
    >
      {activity ? <LiveMap activity={activity} myUserId={myUserId} /> : null}
    </Modal>
  )
}

function useShownActivity(myUserId: Id): MyActivity | undefined {
  const [meetups] = useState(() => createLiveMeetups(myUserId))
  const { look, hasNext, openNext, remember } = meetups
  // after a comeback the list is read whether the tabs are in front or not
  useFresh(useCallback(quietly => (quietly ? undefined : look()), [look]))
  useEffect(() => meetups.start(), [meetups])

  const activities = meetups.use()
  const { locked, shielded } = useAppLock()
  const question = usePrimer()
  const shownId = useLiveModal()
  const isFree = useTurn(!locked && !shielded && question === null && !shownId && hasNext())
  // biome-ignore lint/correctness/useExhaustiveDependencies: each list that arrives may have another one
  useEffect(() => {
    if (isFree) openNext()
  }, [activities, isFree, openNext])

  const activity = activities.find(({ id }) => id === shownId)
  const seenId = activity?.id
  useEffect(() => {
    if (seenId) remember(seenId)
  }, [seenId, remember])

  const { incoming, outgoing, outgoingFor, endedMeetup, activitiesVersion } = useRealtime()
  // biome-ignore lint/correctness/useExhaustiveDependencies: whatever changes these may have changed who is in it, or where
  useEffect(() => {
    if (shownId) look()
  }, [shownId, incoming, outgoing, activitiesVersion, look])

  const myPlace = shownId && outgoingFor(shownId)?.status
  const isOver = endedMeetup?.intent_id === shownId || (myPlace && myPlace !== 'accepted')
  useEffect(() => {
    if (shownId && isOver) close()
  }, [shownId, isOver])

  // the server decides when it is over: the phone's clock may be wrong
  useEffect(() => {
    const now = Date.now()
    const waitMs = activity ? nextNewsIn([activity], now, now) : null
    if (waitMs === null) return
    const timer = setTimeout(() => {
      invalidateRecentGets()
      look()
    }, waitMs)
    return () => clearTimeout(timer)
  }, [activity, look])

  return isOver ? undefined : activity
}

function LiveMap({ activity, myUserId }: { activity: MyActivity; myUserId: Id }) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const { top, bottom } = useSafeAreaInsets()
  const { start, end } = useSides()
  const room = { paddingBottom: bottom, paddingEnd: end, paddingStart: start, paddingTop: top }
  return (
    <View style={[styles.window, room]}>
      <View style={[styles.column, styles.header]}>
        <Glyph name="map-outline" size={22} style={styles.title} />
        <Text role="heading" aria-level="1" style={[styles.title, styles.grows]}>
          {t('liveMap.title')}
        </Text>
        <RemoveButton label={t('group.close')} size={26} onPress={close} />
      </View>
      <ScrollView contentContainerStyle={[styles.column, styles.content]}>
        <Text style={styles.hint}>{t('liveMap.hint')}</Text>
        <ActiveMeetupCard key={activity.id} activity={activity} myUserId={myUserId} onLeave={close} />
      </ScrollView>
      <View style={[styles.column, styles.bottom]}>
        <Button variant="secondary" label={t('liveMap.closeMap')} onPress={close} />
      </View>
      <InAppBanner />
      <ErrorPopupHost />
    </View>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    bottom: { paddingVertical: spacing.sm },
    column: { alignSelf: 'center', maxWidth: 640, paddingHorizontal: spacing.md, width: '100%' },
    content: { gap: spacing.md, paddingBottom: spacing.md },
    grows: { flex: 1 },
    header: { alignItems: 'center', flexDirection: 'row', gap: spacing.sm, paddingVertical: spacing.md },
    hint: { color: palette.muted, fontSize: 13, lineHeight: 18 },
    title: { color: palette.text, fontSize: 20, fontWeight: '700' },
    window: { backgroundColor: palette.background, flex: 1 },
  })
