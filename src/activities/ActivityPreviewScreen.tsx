import { useCanGoBack, useLocalSearchParams, useRouter } from 'expo-router'
import { useCallback, useEffect, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { dayAndTimeText } from '../i18n/dates'
import { useTranslation } from '../i18n/i18n'
import { JoinButton } from '../nearby/joining/JoinButton'
import { detailsBelowTitle } from '../nearby/kinds/details'
import { isActivityChangeRelevant, useNearbyWatch } from '../nearby/nearbyWatch'
import { activityQrApi } from '../services/api'
import { codeOf } from '../services/client'
import { errorMessage } from '../services/errorMessage'
import type { IntentPreview } from '../services/records/activities'
import type { Id, Point } from '../services/records/common'
import { useRealtime } from '../shell/realtime/realtime'
import { activityTitle } from '../ui/activityTypes'
import { Button } from '../ui/Button'
import { useComebacks } from '../ui/comeback'
import { IconText } from '../ui/IconText'
import { inAppDirection } from '../ui/isolated'
import { NotLoaded } from '../ui/NotLoaded'
import { openRoute } from '../ui/openRoute'
import { Screen } from '../ui/Screen'
import { Text } from '../ui/Text'
import { type Palette, spacing, textStart, useThemedStyles } from '../ui/theme'
import { useGoBack } from '../ui/useGoBack'
import { useRuns } from '../ui/useRuns'
import { PersonButton } from './people/PersonButton'
import { ActivityQrModal } from './sharing/ActivityQrModal'
import { ShareActivityModal } from './sharing/ShareActivityModal'

const RELOAD_MS = 400
const ID = /^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$/i

/** An activity for whoever comes by a link, a code or a notification. */
export function ActivityPreviewScreen() {
  const { id } = useLocalSearchParams<{ id: string }>()
  return <ActivityPreview key={id} id={id} />
}

function ActivityPreview({ id }: { id: Id }) {
  const { activity, error, load } = usePreview(id)
  if (activity) return <Activity activity={activity} />
  return (
    <Screen>
      <NotLoaded error={error} load={load} />
      {error ? <WayOut /> : null}
    </Screen>
  )
}

function WayOut() {
  const { t } = useTranslation()
  const goBack = useGoBack()
  const label = t(useCanGoBack() ? 'activityPreview.back' : 'activityPreview.home')
  return <Button variant="secondary" label={label} onPress={goBack} />
}

/** The activity, read again whenever it may have changed. A lost connection leaves it as it was last seen. */
function usePreview(id: Id) {
  const { t } = useTranslation()
  const begin = useRuns()
  const [activity, setActivity] = useState<IntentPreview | null>(null)
  const [error, setError] = useState<string | null>(null)
  const { outgoingFor, activitiesVersion, friendsVersion } = useRealtime()
  const request = outgoingFor(id)?.status
  const comeback = useComebacks()

  const load = useCallback(async () => {
    if (!ID.test(id)) return setError(t('activityPreview.unavailable'))
    const isNewest = begin()
    try {
      const reply = await activityQrApi.preview(id)
      if (isNewest()) setActivity(reply.activity)
    } catch (failure) {
      if (!isNewest()) return
      if (codeOf(failure) === 'intent_not_found') setActivity(null)
      setError(errorMessage(t, failure))
    }
  }, [begin, id, t])
  // biome-ignore lint/correctness/useExhaustiveDependencies: whatever changes these may have changed what the user sees, or may do here
  useEffect(() => void load(), [load, request, activitiesVersion, friendsVersion, comeback])

  useChanges(id, activity?.area, load)
  return { activity, error, load }
}

/** Several changes at once are read once. */
function useChanges(id: Id, area: Point | null | undefined, load: () => void): void {
  const { socket } = useRealtime()
  useNearbyWatch(area, 'activity')
  const latestArea = useRef(area)
  useEffect(() => {
    latestArea.current = area
  })
  useEffect(() => {
    if (!socket) return
    let timer: ReturnType<typeof setTimeout> | undefined
    const reloadSoon = () => {
      clearTimeout(timer)
      timer = setTimeout(load, RELOAD_MS)
    }
    const onSeat = (seat: { intent_id: Id }) => {
      if (seat.intent_id === id) reloadSoon()
    }
    const onChange = (changed: Point) => {
      if (isActivityChangeRelevant(latestArea.current, changed)) reloadSoon()
    }
    socket.on('waitlist:seat_open', onSeat)
    socket.on('nearby:changed', onChange)
    return () => {
      clearTimeout(timer)
      socket.off('waitlist:seat_open', onSeat)
      socket.off('nearby:changed', onChange)
    }
  }, [socket, id, load])
}

function Activity({ activity }: { activity: IntentPreview }) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const {
    starts_at,
    destination_name,
    owner,
    participants,
    participant_count: others = participants.length,
  } = activity
  const details = detailsBelowTitle(activity)
  const people = [
    t('activitiesTab.members', { count: others + 1, max: activity.max_participants }),
    t('activityPreview.spotsLeft', { count: activity.spots_left }),
  ].join(' · ')
  return (
    <Screen title={activityTitle(t, activity)} scroll>
      <View style={styles.facts}>
        <IconText icon="time-outline" style={styles.when}>
          {starts_at ? dayAndTimeText(starts_at) : t('activitiesTab.now')}
        </IconText>
        {destination_name ? (
          <IconText icon="flag-outline" style={styles.text}>
            {destination_name}
          </IconText>
        ) : null}
        <IconText icon="people-outline" style={styles.text}>
          {people}
        </IconText>
      </View>
      {details ? <Text style={styles.text}>{details}</Text> : null}
      <View>
        <Text role="heading" style={styles.heading}>
          {t('liveMap.people')}
        </Text>
        {[owner, ...participants].map(person => (
          <PersonButton
            key={person.id}
            person={person}
            activity={activity}
            avatarSize={40}
            style={styles.person}
          >
            {name => (
              <Text style={styles.name}>
                {inAppDirection(person === owner ? `${name} · ${t('activityPreview.host')}` : name)}
              </Text>
            )}
          </PersonButton>
        ))}
      </View>
      <Actions activity={activity} />
    </Screen>
  )
}

function Actions({ activity }: { activity: IntentPreview }) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const router = useRouter()
  const [open, setOpen] = useState<'share' | 'qr' | null>(null)
  const { id, viewer_status: status } = activity
  const title = activityTitle(t, activity)
  const close = () => setOpen(null)
  return (
    <View style={styles.actions}>
      {status === 'none' ? (
        <JoinButton
          intentId={id}
          startsAt={activity.starts_at}
          title={title}
          place={activity.area}
          full={activity.spots_left === 0}
          record={activity}
        />
      ) : (
        <Text style={styles.status}>{t(`activityPreview.status_${status}`)}</Text>
      )}
      {status === 'member' ? (
        <Button
          label={t('activitiesTab.openChat')}
          onPress={() => openRoute(router, { pathname: '/chat/[id]', params: { id } })}
        />
      ) : null}
      <Button variant="secondary" label={t('share.a11y')} onPress={() => setOpen('share')} />
      <Button variant="secondary" label={t('activityQr.show')} onPress={() => setOpen('qr')} />
      <ShareActivityModal
        activity={open === 'share' ? activity : null}
        onClose={close}
        onShowQr={() => setOpen('qr')}
      />
      <ActivityQrModal intentId={open === 'qr' ? id : null} title={title} onClose={close} />
    </View>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    actions: { gap: spacing.sm },
    facts: { gap: spacing.xs },
    heading: { color: palette.text, fontSize: 17, fontWeight: '600', textAlign: textStart },
    name: { color: palette.text, flex: 1, fontSize: 16, textAlign: textStart },
    person: { alignItems: 'center', flexDirection: 'row', gap: spacing.sm, minHeight: 56 },
    status: { color: palette.text, fontSize: 16, fontWeight: '600', textAlign: textStart },
    text: { color: palette.text, fontSize: 16, textAlign: textStart },
    when: { color: palette.text, fontSize: 17, fontWeight: '700', textAlign: textStart },
  })
