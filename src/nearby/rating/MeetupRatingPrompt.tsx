import { useRouter } from 'expo-router'
import { useCallback, useEffect, useRef, useState, useSyncExternalStore } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { useBlockedPeople } from '../../account/safety/blockedPeople'
import { useTranslation } from '../../i18n/i18n'
import { friendsApi, meetupApi } from '../../services/api'
import { errorMessage } from '../../services/errorMessage'
import type { Id, Person } from '../../services/records/common'
import type { MeetupToRate } from '../../services/records/joining'
import { getEndedEarly, subscribeEndedEarly } from '../../shell/realtime/meetupEnded'
import { Avatar } from '../../ui/Avatar'
import { activityTitle, useGivenTitles } from '../../ui/activityTypes'
import { Button } from '../../ui/Button'
import { Card } from '../../ui/Card'
import { IconButton } from '../../ui/IconButton'
import { InlineIconText } from '../../ui/IconText'
import { openRoute } from '../../ui/openRoute'
import { showError } from '../../ui/popups'
import { Text } from '../../ui/Text'
import { TextButton } from '../../ui/TextButton'
import { type Palette, spacing, useThemedStyles } from '../../ui/theme'
import { useFresh } from '../../ui/useFresh'
import { useGuarded } from '../../ui/useGuarded'
import { useHiddenToday } from '../../ui/useHiddenToday'
import { useRowsMoved } from '../../ui/useRowsMoved'
import { meetupsToShow, ratingKey } from './toRate'

const NONE: ReadonlySet<string> = new Set()

interface ToRate {
  meetups: MeetupToRate[]
  friends: ReadonlySet<Id>
}

async function askToRate(): Promise<ToRate> {
  const { meetups } = await meetupApi.toRate()
  // without an answer everybody can be asked: to a friend it changes nothing
  const reply = meetups.length > 0 ? await friendsApi.list().catch(() => null) : null
  return { meetups, friends: new Set(reply?.friends.map(({ id }) => id)) }
}

export interface MeetupRatingPromptProps {
  /** Only this activity's meetup. */
  intentId?: Id
  /** The server has one more to be rated. */
  onNews?(): void
}

/** How were the last meetups, and the people there? */
export function MeetupRatingPrompt({ intentId, onNews }: MeetupRatingPromptProps) {
  const [{ meetups, friends }, setAnswer] = useState<ToRate>({ meetups: [], friends: NONE })
  const [later, putOff] = useHiddenToday(intentId ? 'mevra.rateLater.activity' : 'mevra.rateLater')
  const [rated, setRated] = useState(NONE)
  const endedEarly = useSyncExternalStore(subscribeEndedEarly, getEndedEarly, getEndedEarly)
  useFresh(
    useCallback(() => {
      let isWanted = true
      askToRate().then(
        answer => {
          if (isWanted) setAnswer(answer)
        },
        () => undefined, // the old list is better than none
      )
      return () => {
        isWanted = false
      }
    }, []),
  )
  const blocked = useBlockedPeople(meetups.length > 0)
  const shown = meetupsToShow(meetups, { endedEarly, later, rated }, intentId)
  const seen = useRef(NONE)
  // biome-ignore lint/correctness/useExhaustiveDependencies: one that moves up when others are rated is no news
  useEffect(() => {
    const ids = shown.map(({ intent_id }) => intent_id)
    if (ids.some(id => !seen.current.has(id))) onNews?.()
    seen.current = new Set([...seen.current, ...ids])
  }, [meetups])
  const untouchable = useRowsMoved(
    shown.flatMap(({ intent_id, companions }) => companions.map(({ id }) => ratingKey(intent_id, id))),
  )
  return shown.map(meetup => (
    <MeetupCard
      key={meetup.intent_id}
      meetup={meetup}
      friends={friends}
      blocked={blocked}
      style={untouchable}
      onLater={() => putOff(meetup.intent_id)}
      onRated={person => setRated(keys => new Set([...keys, ratingKey(meetup.intent_id, person.id)]))}
    />
  ))
}

interface MeetupCardProps {
  meetup: MeetupToRate
  friends: ReadonlySet<Id>
  blocked: ReadonlySet<Id> | null
  style: StyleProp<ViewStyle>
  onLater(): void
  onRated(person: Person): void
}

function MeetupCard({ meetup, friends, blocked, style, onLater, onRated }: MeetupCardProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const router = useRouter()
  const { intent_id, activity_type, companions } = meetup
  const custom_title = useGivenTitles()[intent_id]
  const activity = activityTitle(t, { activity_type, custom_title })
  const asks = companions.length > 0
  return (
    <Card style={style}>
      <View style={styles.head}>
        <Text role="heading" style={styles.title}>
          {asks ? t('rating.title', { activity }) : activity}
        </Text>
        <View style={styles.later}>
          <TextButton label={t('rating.later')} onPress={onLater} />
        </View>
      </View>
      {asks ? <InlineIconText text={t('rating.hint')} style={styles.hint} /> : null}
      <Button
        variant="secondary"
        icon="repeat"
        label={t('again.button')}
        onPress={() => openRoute(router, { pathname: '/create', params: { again: intent_id } })}
      />
      {companions.map(person => (
        <Companion
          key={person.id}
          activityId={intent_id}
          person={person}
          mayBefriend={!friends.has(person.id) && !blocked?.has(person.id)}
          onRated={() => onRated(person)}
        />
      ))}
    </Card>
  )
}

interface CompanionProps {
  activityId: Id
  person: Person
  mayBefriend: boolean
  onRated(): void
}

function Companion({ activityId, person, mayBefriend, onRated }: CompanionProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const [isAsked, setAsked] = useState(false)
  const name = person.display_name || t('nearby.anonymous')
  const rate = useGuarded(async (rating: 'positive' | 'negative') => {
    try {
      await meetupApi.rate(activityId, person.id, rating)
      onRated()
    } catch (error) {
      showError(errorMessage(t, error))
    }
  })
  const befriend = useGuarded(async () => {
    try {
      await friendsApi.signal(person.id)
      setAsked(true)
    } catch (error) {
      showError(errorMessage(t, error))
    }
  })
  return (
    <View style={styles.companion}>
      <Avatar uri={person.avatar_url} name={person.display_name} size={32} />
      <View style={styles.name}>
        <Text style={styles.nameText}>{name}</Text>
      </View>
      {mayBefriend ? (
        <IconButton
          icon={isAsked ? 'checkmark' : 'person-add-outline'}
          label={t(isAsked ? 'rating.friendRequested' : 'rating.addFriendA11y', { name })}
          disabled={isAsked}
          onPress={befriend.run}
        />
      ) : null}
      <IconButton
        icon="thumbs-up-outline"
        tone="live"
        label={t('rating.positiveA11y', { name })}
        disabled={rate.busy}
        onPress={() => void rate.run('positive')}
      />
      <IconButton
        icon="thumbs-down-outline"
        tone="danger"
        label={t('rating.negativeA11y', { name })}
        disabled={rate.busy}
        onPress={() => void rate.run('negative')}
      />
    </View>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    companion: { alignItems: 'center', flexDirection: 'row', gap: spacing.sm },
    head: { alignItems: 'center', flexDirection: 'row', gap: spacing.sm, justifyContent: 'space-between' },
    hint: { color: palette.muted, fontSize: 13 },
    later: { marginEnd: -spacing.md }, // it ends where the buttons below do
    name: { alignItems: 'flex-start', flex: 1 }, // beside the face, also in other letters
    nameText: { color: palette.text, fontSize: 15 },
    title: { color: palette.text, flexShrink: 1, fontSize: 17, fontWeight: '700' },
  })
