import { useCallback, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { openReport } from '../../account/safety/openReport'
import { openFriendTagging } from '../../friends/tagging/friendTagging'
import { useTranslation } from '../../i18n/i18n'
import { announce } from '../../platform/accessibility'
import { ProfileStats } from '../../profile/ProfileStats'
import { friendsApi } from '../../services/api'
import { codeOf } from '../../services/client'
import { errorMessage } from '../../services/errorMessage'
import type { FriendshipState, Person } from '../../services/records/common'
import type { FriendCard } from '../../services/records/friends'
import { sessionGuard } from '../../services/sessionGuard'
import { useRealtime } from '../../shell/realtime/realtime'
import { Answers } from '../../ui/Answers'
import { Avatar } from '../../ui/Avatar'
import { activityTitle } from '../../ui/activityTypes'
import { Button } from '../../ui/Button'
import { IconText } from '../../ui/IconText'
import { NotLoaded } from '../../ui/NotLoaded'
import { showError } from '../../ui/popups'
import { Dialog } from '../../ui/Sheet'
import { Text } from '../../ui/Text'
import { type Palette, spacing, useThemedStyles } from '../../ui/theme'
import { useFresh } from '../../ui/useFresh'
import { useGuarded } from '../../ui/useGuarded'
import { useRowsMoved } from '../../ui/useRowsMoved'
import { useRuns } from '../../ui/useRuns'
import { useTwoTap } from '../../ui/useTwoTap'
import { RemovalQuestion } from './RemovalQuestion'

export interface ParticipantCardModalProps {
  /** Null: closed. */
  person: Person | null
  isMe: boolean
  /** Takes the person out of the activity; absent unless the user hosts it. */
  onRemove?(): Promise<void>
  onClose(): void
}

interface CardProps extends ParticipantCardModalProps {
  person: Person
}

/** Who somebody in an activity is, and whether they are a friend. */
export function ParticipantCardModal({ person, ...props }: ParticipantCardModalProps) {
  return person ? <ParticipantCard key={person.id} person={person} {...props} /> : null
}

function ParticipantCard({ person, isMe, onRemove, onClose }: CardProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const [isRemoving, setIsRemoving] = useState(false)
  const untouchable = useRowsMoved([String(isRemoving)]) // a double tap on the button doesn't answer the question
  const name = isMe ? t('nearby.you') : person.display_name || t('nearby.anonymous')
  return (
    <Dialog visible label={name} closeLabel={t('participantCard.close')} onClose={onClose}>
      <View style={styles.centre}>
        <Avatar uri={person.avatar_url} name={person.display_name} size={88} />
        <Text role="heading" style={styles.name}>
          {name}
        </Text>
      </View>
      {isMe ? null : (
        <>
          <Acquaintance person={person} onClose={onClose} />
          {onRemove ? (
            <View style={untouchable}>
              {isRemoving ? (
                <RemovalQuestion
                  name={name}
                  remove={() => onRemove().then(onClose)}
                  onCancel={() => setIsRemoving(false)}
                />
              ) : (
                <Button
                  variant="secondary"
                  icon="person-remove-outline"
                  label={t('group.remove')}
                  onPress={() => setIsRemoving(true)}
                />
              )}
            </View>
          ) : null}
          <Button
            variant="secondary"
            icon="flag-outline"
            label={t('report.openButton')}
            onPress={() => openReport(person, onClose)}
          />
        </>
      )}
      <Button variant="secondary" label={t('participantCard.close')} onPress={onClose} />
    </Dialog>
  )
}

/** What the two have done together, and what they are to each other. */
function Acquaintance({ person, onClose }: Pick<CardProps, 'person' | 'onClose'>) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const { friendsVersion } = useRealtime()
  const begin = useRuns()
  const [card, setCard] = useState<FriendCard | null>(null)
  const [error, setError] = useState<string | null>(null)

  const load = useCallback(async () => {
    const isNewest = begin()
    try {
      const reply = await friendsApi.card(person.id)
      if (isNewest()) setCard(reply)
    } catch (failure) {
      if (!isNewest()) return
      if (codeOf(failure) === 'user_not_found') setCard(null)
      setError(errorMessage(t, failure))
    }
  }, [begin, person.id, t])
  // biome-ignore lint/correctness/useExhaustiveDependencies: they may have answered on their own phone
  useFresh(useCallback(() => void load(), [load, friendsVersion]))

  const show = (friendship: FriendshipState) => setCard(now => now && { ...now, friendship })
  const act = useGuarded(async (target: FriendshipState, call: () => Promise<Reply>) => {
    const before = card?.friendship
    if (!before) return
    const isMine = sessionGuard()
    begin() // a card that is on its way is out of date
    show(target)
    try {
      const status = (await call())?.status ?? target
      const areFriends = status === 'friends'
      const hasChanged = areFriends !== (before === 'friends')
      const isHere = begin() // so is one that was asked for meanwhile
      if (!isHere()) return
      show(status)
      if (status === 'outgoing') announce(t('participantCard.sent')) // the button that was pressed is gone
      if (!hasChanged || !areFriends) return
      onClose()
      const { id, display_name, avatar_url } = person
      openFriendTagging({ id, display_name, avatar_url })
    } catch (failure) {
      show(before)
      if (isMine()) showError(errorMessage(t, failure))
    }
  })

  if (!card) return <NotLoaded error={error} load={load} />
  const types = card.shared_activity_types.map(activity_type => activityTitle(t, { activity_type }))
  const shared = t('participantCard.shared', { count: card.shared_activities })
  return (
    <>
      {card.is_phone_verified ? (
        <IconText icon="checkmark-circle" style={styles.verified} containerStyle={styles.pill}>
          {t('verified.badge')}
        </IconText>
      ) : null}
      <Text style={styles.shared}>{types.length > 0 ? `${shared} · ${types.join(', ')}` : shared}</Text>
      {card.stats ? <ProfileStats stats={card.stats} compact /> : null}
      <Friendship state={card.friendship} person={person} busy={act.busy} act={act.run} />
    </>
  )
}

type Reply = { status?: FriendshipState } | null

interface FriendshipProps {
  state: FriendshipState
  person: Person
  busy: boolean
  /** Shows the state that the call will lead to, then the one that it has led to. */
  act(target: FriendshipState, call: () => Promise<Reply>): void
}

function Friendship({ state, person, busy, act }: FriendshipProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const remove = useTwoTap(() => act('none', () => friendsApi.remove(person.id)), { lapses: false })
  const signal = () => friendsApi.signal(person.id)
  switch (state) {
    case 'blocked_by_me':
      return null
    case 'outgoing':
      return (
        <IconText icon="checkmark" style={styles.text} containerStyle={styles.pill}>
          {t('participantCard.sent')}
        </IconText>
      )
    case 'incoming':
      return (
        <Answers
          disabled={busy}
          yes={{ label: t('participantCard.accept'), onPress: () => act('friends', signal) }}
          no={{
            label: t('participantCard.decline'),
            onPress: () => act('none', () => friendsApi.decline(person.id)),
          }}
        />
      )
    case 'friends':
      return (
        <View style={styles.answers}>
          <IconText mci="handshake-outline" style={styles.friends} containerStyle={styles.pill}>
            {t('participantCard.friends')}
          </IconText>
          <View style={styles.answer}>
            <Button
              variant="dangerOutline"
              label={t(remove.asked ? 'participantCard.removeConfirm' : 'participantCard.remove')}
              disabled={busy}
              onPress={remove.press}
            />
          </View>
        </View>
      )
    default:
      return (
        <Button
          icon="person-add-outline"
          label={t('participantCard.add')}
          disabled={busy}
          onPress={() => act('outgoing', signal)}
        />
      )
  }
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    answer: { flexBasis: 120, flexGrow: 1 },
    answers: { alignItems: 'center', flexDirection: 'row', flexWrap: 'wrap', gap: spacing.sm },
    centre: { alignItems: 'center', gap: spacing.sm },
    friends: { color: palette.success, fontSize: 15, fontWeight: '600' },
    name: { color: palette.text, fontSize: 20, fontWeight: '700', textAlign: 'center' },
    pill: {
      alignSelf: 'center',
      borderColor: palette.border,
      borderRadius: 20,
      borderWidth: 1,
      paddingHorizontal: spacing.sm + 4,
      paddingVertical: spacing.sm,
    },
    shared: { color: palette.muted, fontSize: 15, textAlign: 'center' },
    text: { color: palette.text, fontSize: 15 },
    verified: { color: palette.success, fontSize: 14, fontWeight: '600' },
  })
