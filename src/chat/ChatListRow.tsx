import type { ReactNode } from 'react'
import { Pressable, StyleSheet, useWindowDimensions, View } from 'react-native'
import { useTranslation } from '../i18n/i18n'
import type { DirectChat } from '../services/records/chat'
import type { Id, Person } from '../services/records/common'
import { Avatar } from '../ui/Avatar'
import { AvatarStack } from '../ui/AvatarStack'
import { tapFeedback } from '../ui/feedback'
import { IconText } from '../ui/IconText'
import { lineWidth } from '../ui/lineWidth'
import { Text } from '../ui/Text'
import { type Palette, spacing, useThemedStyles } from '../ui/theme'
import { chatListTime } from './chatListTime'

const MAX_WIDTH = 640
/** Of a row: the most that what stands at its end takes from the name. */
const END_SHARE = 0.36

/** Where the row stands in its card. */
interface Place {
  isFirst: boolean
  isLast: boolean
}
interface Presses {
  onOpen(): void
  onDelete(): void
}

interface RowProps extends Place, Presses {
  faces: ReactNode
  name: string
  /** The line below the name, and how it is read aloud. */
  below: ReactNode
  says: string
  time?: string
  isUnread: boolean
}

function Row({ isFirst, isLast, onOpen, onDelete, faces, name, below, says, time, isUnread }: RowProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const { width, fontScale } = useWindowDimensions()
  const room = END_SHARE * (Math.min(width, MAX_WIDTH) - 4 * spacing.md)
  const onOneLine = (text: string, { fontSize }: { fontSize: number }) => ({
    fontSize: Math.min(fontSize, room / lineWidth(text, 1) / fontScale),
  })
  const unread = isUnread ? t('activitiesTab.unread', { count: 1 }) : undefined
  return (
    <Pressable
      role="button"
      aria-label={[name, unread, says, time].filter(Boolean).join(', ')}
      accessibilityHint={t('chatDelete.longPressHint')}
      onPress={() => {
        tapFeedback()
        onOpen()
      }}
      onLongPress={() => {
        tapFeedback()
        onDelete()
      }}
      style={({ pressed }) => [
        styles.row,
        isFirst && styles.first,
        isLast && styles.last,
        pressed && styles.pressed,
      ]}
    >
      {faces}
      <View style={styles.texts}>
        <Text numberOfLines={1} style={styles.name}>
          {name}
        </Text>
        {below}
      </View>
      <View style={styles.end}>
        {time ? (
          <Text
            numberOfLines={1}
            style={[styles.time, onOneLine(time, styles.time), isUnread && styles.unreadTime]}
          >
            {time}
          </Text>
        ) : null}
        {isUnread ? (
          <View role="img" aria-label={unread} style={styles.dot} />
        ) : (
          <Text numberOfLines={1} style={[styles.open, onOneLine(t('join.openChat'), styles.open)]}>
            {t('join.openChat')}
          </Text>
        )}
      </View>
    </Pressable>
  )
}

export interface DirectChatRowProps extends Place, Presses {
  chat: DirectChat
  userId: Id
  isUnread: boolean
}

export function DirectChatRow({ chat, userId, ...row }: DirectChatRowProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const { friend, last_message: last } = chat
  const you = last?.sender_id === userId ? t('dm.you') : ''
  const said = last ? (last.body ?? '') : t('dm.noMessages')
  return (
    <Row
      {...row}
      faces={<Avatar uri={friend.avatar_url} name={friend.display_name} size={40} />}
      name={friend.display_name || t('nearby.anonymous')}
      below={
        <View style={styles.said}>
          {you ? <Text style={styles.below}>{you.trim()}</Text> : null}
          <Text numberOfLines={1} style={[styles.below, styles.fits]}>
            {said}
          </Text>
        </View>
      }
      says={you + said}
      time={chatListTime(last?.created_at, new Date())}
    />
  )
}

export interface ActivityChatRowProps extends Place, Presses {
  people: readonly Person[]
  /** Of the activity. */
  title: string
  isUnread: boolean
}

export function ActivityChatRow({ people, title, ...row }: ActivityChatRowProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  return (
    <Row
      {...row}
      faces={<Faces people={people} />}
      name={people.map(person => person.display_name || t('nearby.anonymous')).join(', ')}
      below={
        <IconText
          icon="chatbubble-outline"
          numberOfLines={1}
          style={styles.below}
          containerStyle={styles.whole}
        >
          {title}
        </IconText>
      }
      says={title}
    />
  )
}

function Faces({ people }: { people: readonly Person[] }) {
  const [first] = people
  if (people.length > 1) return <AvatarStack people={people} size={32} max={3} />
  return <Avatar uri={first?.avatar_url} name={first?.display_name} size={40} />
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    below: { color: palette.muted, fontSize: 14 },
    dot: { backgroundColor: palette.primary, borderRadius: 5, height: 10, width: 10 },
    end: { alignItems: 'flex-end', gap: 6, maxWidth: `${100 * END_SHARE}%` },
    fits: { flexShrink: 1 },
    first: { borderTopEndRadius: 16, borderTopStartRadius: 16, borderTopWidth: 1 },
    last: { borderBottomEndRadius: 16, borderBottomStartRadius: 16 },
    name: { color: palette.text, fontSize: 16, fontWeight: '600' },
    open: { color: palette.muted, fontSize: 12 },
    pressed: { opacity: 0.6 },
    row: {
      alignItems: 'center',
      backgroundColor: palette.surface,
      borderBottomWidth: 1,
      borderColor: palette.border,
      borderEndWidth: 1,
      borderStartWidth: 1,
      flexDirection: 'row',
      gap: spacing.md,
      minHeight: 64,
      paddingHorizontal: spacing.md,
      paddingVertical: spacing.sm,
    },
    said: { flexDirection: 'row', gap: spacing.xs, maxWidth: '100%' },
    texts: { alignItems: 'flex-start', flex: 1, gap: 2 }, // names in other letters stand where all names do
    time: { color: palette.muted, fontSize: 13 },
    whole: { maxWidth: '100%' },
    unreadTime: { color: palette.primary, fontWeight: '700' },
  })
