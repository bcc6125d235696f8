import type { ReactNode } from 'react'
import { useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { weekdayTimeText } from '../i18n/dates'
import { type Translate, useTranslation } from '../i18n/i18n'
import { distanceAway, formatDistance } from '../location/distanceText'
import { hasDestination, pinPoint } from '../location/map/pinPoint'
import { useLocationName } from '../location/placeNames'
import type { Intent } from '../services/records/activities'
import { ActivityIcon } from '../ui/ActivityIcon'
import { Avatar } from '../ui/Avatar'
import { AvatarStack } from '../ui/AvatarStack'
import { useLargeTargets } from '../ui/accessibility'
import { activityTitle } from '../ui/activityTypes'
import { FriendBadge } from '../ui/FriendBadge'
import { tapFeedback } from '../ui/feedback'
import { IconText, type IconTextProps } from '../ui/IconText'
import { RemoveButton } from '../ui/RemoveButton'
import { Text } from '../ui/Text'
import { type Palette, spacing, textStart, useThemedStyles } from '../ui/theme'
import { IntentCover } from './IntentCover'
import { JoinButton, type JoinButtonProps } from './joining/JoinButton'
import { detailsBelowTitle } from './kinds/details'
import { isCommunity, isVolunteer } from './kinds/groupSize'
import { NEAR_HOST_M } from './ranges'
import { whyShown, whyText } from './whyShown'

export interface IntentCardProps {
  intent: Intent
  isMine: boolean
  /** Start and remaining time are measured against it. */
  now: number
  onDismiss?(): void
  distanceFromMeM?: number
  hostDistanceM?: number
  onSelect?(): void
  selected?: boolean
  /** The server knows of no such activity any more. */
  gone?: boolean
  onJoining?: JoinButtonProps['onJoining']
}

/**
 * An open activity, in the order in which somebody decides: what, when, where, with whom, and the way into it. How far
 * away the host is and why it is shown come last, for whoever wants to know.
 */
export function IntentCard({
  intent,
  isMine,
  now,
  onDismiss,
  distanceFromMeM,
  hostDistanceM,
  onSelect,
  selected = false,
  gone,
  onJoining,
}: IntentCardProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const title = activityTitle(t, intent)
  const when = timeLine(t, intent, now)
  const details = detailsBelowTitle(intent)
  return (
    <View style={[styles.card, isMine && styles.mine, selected && styles.selected]}>
      <Body onSelect={onSelect}>
        {intent.has_cover ? <IntentCover intentId={intent.id} label={t('create.cover.a11y')} /> : null}
        <View style={styles.header}>
          <ActivityIcon activityType={intent.activity_type} size={30} />
          <View style={styles.titles}>
            <Text role="heading" style={styles.title}>
              {title}
            </Text>
            {when ? <Text style={styles.time}>{when}</Text> : null}
          </View>
          {onDismiss ? (
            <RemoveButton
              size={20}
              label={t('nearby.dismissA11y', { activity: title })}
              onPress={onDismiss}
            />
          ) : null}
        </View>
        <View style={styles.badges}>
          <PlaceLine intent={intent} />
          <Text style={styles.muted}>{distanceLine(t, distanceFromMeM, intent.distance_m)}</Text>
        </View>
        <View style={styles.people}>
          <View style={styles.host}>
            <Avatar uri={intent.avatar_url} name={intent.display_name} size={32} />
            <Text numberOfLines={1} style={styles.name}>
              {isMine ? t('nearby.you') : intent.display_name || t('nearby.anonymous')}
            </Text>
            <FriendBadge isFriend={isMine ? null : intent.owner_is_friend} />
          </View>
          <Members intent={intent} />
        </View>
        <Kinds intent={intent} />
        {details ? <Text style={styles.text}>{details}</Text> : null}
        {hostDistanceM === undefined ? null : (
          <HostDistance intent={intent} hostM={hostDistanceM} destinationM={distanceFromMeM} />
        )}
        <Why intent={intent} distanceM={distanceFromMeM ?? intent.distance_m} now={now} />
      </Body>
      {isMine ? null : (
        <JoinButton
          intentId={intent.id}
          spot={{ lat: intent.lat, lng: intent.lng, expiresAt: intent.expires_at }}
          place={pinPoint(intent)}
          startsAt={intent.starts_at}
          title={title}
          full={intent.spots_left === 0}
          record={intent}
          gone={gone}
          onJoining={onJoining}
        />
      )}
    </View>
  )
}

/**
 * All but the join button: what is pressed in the windows that it opens would select the card as well. Screen readers
 * go through what is on it one by one.
 */
function Body({ onSelect, children }: { onSelect?(): void; children: ReactNode }) {
  const styles = useThemedStyles(makeStyles)
  if (!onSelect) return <View style={styles.body}>{children}</View>
  const select = () => {
    tapFeedback()
    onSelect()
  }
  return (
    <Pressable accessible={false} tabIndex={-1} onPress={select} style={styles.body}>
      {children}
    </Pressable>
  )
}

function Why({ intent, distanceM, now }: { intent: Intent; distanceM: number; now: number }) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const large = useLargeTargets()
  const [isOpen, setIsOpen] = useState(false)
  const reasons = () =>
    whyShown({ matchTags: intent.match?.tags, startsAt: intent.starts_at, distanceM, now })
  return (
    <View>
      <Pressable
        role="button"
        aria-label={t('nearby.why.link')}
        aria-expanded={isOpen}
        onPress={() => {
          tapFeedback()
          setIsOpen(!isOpen)
        }}
        style={({ pressed }) => [styles.why, large && styles.large, pressed && styles.pressed]}
      >
        <IconText icon="help-circle-outline" style={styles.muted}>
          {t('nearby.why.link')}
        </IconText>
      </Pressable>
      {isOpen ? <Text style={styles.muted}>{whyText(t, reasons())}</Text> : null}
    </View>
  )
}

interface HostDistanceProps {
  intent: Intent
  hostM: number
  destinationM: number | undefined
}

function HostDistance({ intent, hostM, destinationM }: HostDistanceProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const host = formatDistance(t, hostM)
  const leadsElsewhere = destinationM !== undefined && !!intent.destination_name
  return (
    <View style={styles.badges}>
      {hostM <= NEAR_HOST_M ? <Badge icon="home-outline">{t('nearby.nearHost')}</Badge> : null}
      <Text style={styles.muted}>
        {leadsElsewhere
          ? t('nearby.hostAndDest', { host, dest: formatDistance(t, destinationM) })
          : t('nearby.hostOnly', { host })}
      </Text>
    </View>
  )
}

function Kinds({ intent }: { intent: Intent }) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const { match, target_gender: gender, visibility } = intent
  const bringsFriends = intent.allow_nominations || visibility === 'friend_brings_friend'
  const isPlain =
    !match && gender === 'all' && visibility === 'public' && !bringsFriends && !intent.intent_category
  if (isPlain) return null
  return (
    <View style={styles.badges}>
      {match ? (
        <View accessible role="img" aria-label={t('match.forYouA11y', { tags: match.tags.join(', ') })}>
          <Badge icon="sparkles" tone="match">
            {t('match.forYou')}
          </Badge>
        </View>
      ) : null}
      {isVolunteer(intent) ? (
        <Badge mci="hand-heart" tone="danger">
          {t('nearby.volunteerBadge')}
        </Badge>
      ) : null}
      {isCommunity(intent) ? (
        <Badge mci="handshake" tone="success">
          {t('nearby.communityBadge')}
        </Badge>
      ) : null}
      {gender === 'female_only' || gender === 'male_only' ? <Badge>{t(`audience.${gender}`)}</Badge> : null}
      {bringsFriends ? <Badge mci="handshake-outline">{t('visibility.friendBringsFriend')}</Badge> : null}
      {visibility === 'friends' || visibility === 'friend_brings_friend' ? (
        <Badge icon="people-outline">{t('visibility.friends')}</Badge>
      ) : null}
    </View>
  )
}

interface BadgeProps extends Pick<IconTextProps, 'icon' | 'mci'> {
  tone?: 'plain' | 'match' | 'success' | 'danger'
  children: string
}

function Badge({ icon, mci, tone = 'plain', children }: BadgeProps) {
  const styles = useThemedStyles(makeStyles)
  const text = [styles.badgeText, styles[`${tone}Text`]]
  return (
    <View style={[styles.badge, styles[tone]]}>
      {icon || mci ? (
        <IconText icon={icon} mci={mci} style={text}>
          {children}
        </IconText>
      ) : (
        <Text style={text}>{children}</Text>
      )}
    </View>
  )
}

function Members({ intent }: { intent: Intent }) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const { participants, participant_count: others = participants.length, spots_left: spots = 1 } = intent
  const left = t('group.spotsLeft', { count: spots })
  if (intent.max_participants <= 2) return spots > 0 ? <Text style={styles.muted}>{left}</Text> : null
  const friends = participants.filter(({ is_friend }) => is_friend).length
  return (
    <View style={styles.badges}>
      <AvatarStack people={participants} size={24} max={3} />
      {friends > 0 ? (
        <Text style={styles.friends}>{t('friendBadge.friendsInside', { count: friends })}</Text>
      ) : null}
      {spots === 0 ? (
        <Text style={[styles.muted, styles.dangerText]}>{t('group.full')}</Text>
      ) : (
        <Text style={styles.muted}>{`${t('group.members', { count: others + 1 })} · ${left}`}</Text>
      )}
    </View>
  )
}

/** Where it leads, else where the host is and people meet. */
function PlaceLine({ intent }: { intent: Intent }) {
  const styles = useThemedStyles(makeStyles)
  const isElsewhere = hasDestination(intent)
  const meetingPoint = useLocationName(isElsewhere ? null : intent)
  const name = isElsewhere ? intent.destination_name : meetingPoint
  return name ? (
    <IconText
      icon={isElsewhere ? 'flag-outline' : 'location-outline'}
      numberOfLines={2}
      style={styles.text}
      containerStyle={styles.place}
    >
      {name}
    </IconText>
  ) : null
}

/** From the user, or from where the list was asked for. */
function distanceLine(t: Translate, fromMeM: number | undefined, awayM: number): string {
  if (fromMeM !== undefined) return t('nearby.range.fromMe', { distance: formatDistance(t, fromMeM) })
  return Number.isFinite(awayM) ? distanceAway(t, awayM) : ''
}

/** When it starts, or for how long it still runs. Null when neither can be told. */
function timeLine(
  t: Translate,
  { starts_at, expires_at }: Pick<Intent, 'starts_at' | 'expires_at'>,
  now: number,
): string | null {
  if (starts_at && Date.parse(starts_at) > now) {
    return t('nearby.startsAt', { when: weekdayTimeText(starts_at) })
  }
  const minutes = Math.ceil((Date.parse(expires_at) - now) / 60_000)
  return Number.isNaN(minutes) ? null : t('nearby.expiresIn', { count: Math.max(1, minutes) })
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    badge: { borderRadius: 999, borderWidth: 1, paddingHorizontal: spacing.sm, paddingVertical: 2 },
    badges: {
      alignItems: 'center',
      columnGap: spacing.sm,
      flexDirection: 'row',
      flexWrap: 'wrap',
      rowGap: spacing.xs,
    },
    badgeText: { fontSize: 12, fontWeight: '600' },
    body: { gap: spacing.sm, margin: -spacing.md, padding: spacing.md }, // the card can be pressed up to its edge
    card: {
      backgroundColor: palette.surface,
      borderColor: palette.border,
      borderRadius: 16,
      borderWidth: 1,
      gap: spacing.md,
      padding: spacing.md,
    },
    danger: { borderColor: palette.danger },
    dangerText: { color: palette.danger },
    friends: { color: palette.success, fontSize: 13, fontWeight: '600' },
    header: { alignItems: 'flex-start', flexDirection: 'row', gap: spacing.sm },
    host: { alignItems: 'center', flexDirection: 'row', gap: spacing.sm },
    large: { minHeight: 44 },
    match: { backgroundColor: palette.accentSoft, borderColor: palette.accentSoft },
    matchText: { color: palette.primary },
    mine: { borderColor: palette.primary },
    muted: { color: palette.muted, flexShrink: 1, fontSize: 13 },
    name: { color: palette.text, flexShrink: 1, fontSize: 15, fontWeight: '600' },
    people: { gap: spacing.xs },
    place: { flexShrink: 1 },
    plain: { borderColor: palette.border },
    plainText: { color: palette.text },
    pressed: { opacity: 0.6 },
    selected: { borderColor: palette.primary, borderWidth: 2, padding: spacing.md - 1 },
    success: { backgroundColor: palette.successBg, borderColor: palette.success },
    successText: { color: palette.success },
    text: { color: palette.text, fontSize: 15, textAlign: textStart },
    time: { color: palette.text, fontSize: 17, fontWeight: '600', textAlign: textStart },
    title: { color: palette.text, fontSize: 18, fontWeight: '700', textAlign: textStart },
    titles: { alignItems: 'flex-start', flex: 1, gap: 2 }, // beside the icon, also in other letters
    why: { alignSelf: 'flex-start', justifyContent: 'center', minHeight: 32 },
  })
