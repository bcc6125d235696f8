import { memo } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { clockText } from '../../i18n/dates'
import { t, useTranslation } from '../../i18n/i18n'
import type { ChatMessage } from '../../services/records/chat'
import type { Id, Person } from '../../services/records/common'
import { Avatar } from '../../ui/Avatar'
import { tapFeedback } from '../../ui/feedback'
import { IconText } from '../../ui/IconText'
import { placeOf } from '../../ui/placeOf'
import { useIsLow } from '../../ui/sides'
import { Text } from '../../ui/Text'
import { type Palette, spacing, useThemedStyles } from '../../ui/theme'
import { ChatMediaBubble } from '../media/ChatMediaBubble'
import { jumboEmojiSize, type MessageStatus } from '../session/messageRules'
import { myReactionOf } from '../session/reactions'
import { reasonText } from '../session/reasons'
import type { ChatRow } from '../session/rows'
import { VoicePlayer } from '../voice/VoicePlayer'
import { Ticks } from './Ticks'

const LONG_PRESS_MS = 350

/** What a row can do. The same for all of them, and for as long as the chat is open. */
export interface RowActions {
  retry(id: string): void
  openMenu(row: ChatRow): void
  react(row: ChatRow, emoji: string): void
  enlarge(person: Person): void
  /** Opens its photo or video. */
  view(id: string): void
  fail(text: string): void
}

export interface MessageRowProps {
  row: ChatRow
  userId: Id
  /** Who wrote it, where that has to be said; null: nobody who is still here. */
  sender?: Person | null
  /** Only for the user's own. */
  status?: MessageStatus
  closed: boolean
  actions: RowActions
}

/** One message. Drawn again only when something about it has changed. */
export const MessageRow = memo(function MessageRow(props: MessageRowProps) {
  const { row } = props
  useTranslation() // all that it says is written anew in another language or time zone
  if (row.sender_id === 'system') return <Line text={row.body ?? ''} />
  if (row.kind === 'system') return <SystemEvent row={row} />
  return <Bubble {...props} />
})

function Line({ text }: { text: string }) {
  return <Text style={useThemedStyles(makeStyles).line}>{text}</Text>
}

function SystemEvent({ row: { system_event = 'joined', body } }: { row: ChatMessage }) {
  const name = body ?? ''
  switch (system_event) {
    case 'joined':
    case 'left':
    case 'removed':
    case 'host_changed':
    case 'screenshot':
      return <Line text={t(`chat.system_${system_event}`, { name })} />
    default:
      return <Line text={name} /> // of a newer server
  }
}

function Bubble({ row, userId, sender, status, closed, actions }: MessageRowProps) {
  const styles = useThemedStyles(makeStyles)
  const isLow = useIsLow()
  const isMine = row.sender_id === userId
  const isDeleted = !!row.deleted_at
  const jumbo = isDeleted || row.media || row.voice ? null : jumboEmojiSize(row.body)
  const failed = row.state === 'failed'
  const openMenu = () => {
    if (row.state === 'sent' && !row.id.startsWith('local-')) actions.openMenu(row)
  }
  const ink = isMine && !jumbo ? styles.onPrimary : undefined
  const side = isMine ? styles.mine : styles.theirs
  const retry = () => actions.retry(row.id)
  return (
    <>
      {sender === undefined ? null : <Sender person={sender} onEnlarge={actions.enlarge} />}
      <Pressable
        accessibilityRole="text"
        accessibilityHint={t(failed ? 'chat.tapToRetry' : 'a11y.messageHint')}
        delayLongPress={LONG_PRESS_MS}
        onLongPress={openMenu}
        android_disableSound
        onPress={event => {
          if (failed) retry()
          else if (!placeOf(event)) openMenu()
        }}
        style={[
          side,
          !jumbo && styles.bubble,
          isLow && !row.media && styles.flat,
          !jumbo && (isMine ? styles.myBubble : styles.theirBubble),
          row.state === 'sending' && styles.sending,
        ]}
      >
        <Content row={row} isMine={isMine} jumbo={jumbo} actions={actions} onLongPress={openMenu} />
        <View style={styles.meta}>
          <Text style={[styles.time, ink]}>{clockText(row.created_at)}</Text>
          {row.edited_at && !isDeleted ? <Text style={[styles.time, ink]}>{t('chat.edited')}</Text> : null}
          {status && !isDeleted ? <Ticks status={status} onLight={jumbo !== null} /> : null}
        </View>
      </Pressable>
      {failed ? (
        <Text onPress={retry} style={[side, styles.failure]}>
          {`${reasonText(t, row.error ?? 'network_error')} · ${t('chat.tapToRetry')}`}
        </Text>
      ) : null}
      {row.reactions?.length && !isDeleted ? (
        <View style={[side, styles.reactions]}>
          <Reactions row={row} userId={userId} disabled={closed} onReact={actions.react} />
        </View>
      ) : null}
    </>
  )
}

interface ContentProps {
  row: ChatRow
  isMine: boolean
  jumbo: number | null
  actions: RowActions
  onLongPress(): void
}

function Content({ row, isMine, jumbo, actions, onLongPress }: ContentProps) {
  const styles = useThemedStyles(makeStyles)
  const { id, room_id, media, voice, localUri } = row
  const ink = isMine ? styles.onPrimary : undefined
  if (row.deleted_at) {
    return (
      <IconText icon="ban-outline" style={[styles.text, styles.deleted, ink]}>
        {t('chat.deleted')}
      </IconText>
    )
  }
  if (media) {
    return (
      <ChatMediaBubble
        roomId={room_id}
        messageId={id}
        media={media}
        localUri={localUri}
        version={row.edited_at}
        onOpen={() => actions.view(id)}
        onLongPress={onLongPress}
      />
    )
  }
  if (voice) {
    return (
      <VoicePlayer
        roomId={room_id}
        messageId={id}
        durationMs={voice.duration_ms}
        localUri={localUri}
        mine={isMine}
        onError={actions.fail}
      />
    )
  }
  if (jumbo) {
    const size = { fontSize: jumbo, lineHeight: Math.round(jumbo * 1.2) }
    return <Text style={[styles.text, size]}>{row.body}</Text>
  }
  return <Text style={[styles.text, ink]}>{row.body}</Text>
}

function Sender({ person, onEnlarge }: { person: Person | null; onEnlarge(person: Person): void }) {
  const styles = useThemedStyles(makeStyles)
  const name = person?.display_name || t('nearby.anonymous')
  return (
    <View style={styles.sender}>
      <Pressable
        role="button"
        aria-label={`${name}, ${t('chatMenu.enlarge')}`}
        disabled={!person}
        hitSlop={12}
        onPress={() => person && onEnlarge(person)}
      >
        <Avatar uri={person?.avatar_url} name={person?.display_name} size={18} />
      </Pressable>
      {/* a phone has just read it: two stops for each message are enough */}
      <Text importantForAccessibility="no" style={styles.name}>
        {name}
      </Text>
    </View>
  )
}

interface ReactionsProps {
  row: ChatRow
  userId: Id
  disabled: boolean
  onReact(row: ChatRow, emoji: string): void
}

function Reactions({ row, userId, disabled, onReact }: ReactionsProps) {
  const styles = useThemedStyles(makeStyles)
  const mine = myReactionOf(row.reactions, userId)
  return row.reactions?.map(({ emoji, count }) => (
    <Pressable
      key={emoji}
      role="checkbox"
      aria-checked={emoji === mine}
      aria-label={t('reactions.chipA11y', { emoji, count })}
      disabled={disabled}
      hitSlop={6}
      style={[styles.chip, emoji === mine && styles.myChip]}
      onPress={() => {
        tapFeedback()
        onReact(row, emoji)
      }}
    >
      <Text style={styles.chipText}>{`${emoji} ${count}`}</Text>
    </Pressable>
  ))
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    bubble: {
      borderRadius: 18,
      borderWidth: 1,
      gap: 2,
      paddingHorizontal: 12,
      paddingVertical: spacing.sm,
    },
    chip: {
      backgroundColor: palette.surface,
      borderColor: palette.border,
      borderRadius: 14,
      borderWidth: 1,
      paddingHorizontal: spacing.sm,
      paddingVertical: 3,
    },
    chipText: { color: palette.text, fontSize: 13 },
    deleted: { fontStyle: 'italic' },
    /** The time follows a short text on its line, so that more messages are in view. */
    flat: { alignItems: 'flex-end', columnGap: spacing.sm, flexDirection: 'row', flexWrap: 'wrap' },
    failure: { color: palette.danger, fontSize: 12, paddingHorizontal: spacing.xs, paddingTop: 2 },
    line: {
      alignSelf: 'center',
      color: palette.muted,
      fontSize: 13,
      paddingHorizontal: spacing.lg,
      paddingVertical: spacing.xs,
      textAlign: 'center',
    },
    meta: {
      alignItems: 'center',
      alignSelf: 'flex-end',
      flexDirection: 'row',
      gap: 5,
      marginStart: 'auto',
    },
    mine: { alignSelf: 'flex-end', maxWidth: '80%' },
    myBubble: { backgroundColor: palette.primary, borderBottomEndRadius: 6, borderColor: palette.primary },
    myChip: { backgroundColor: palette.accentSoft, borderColor: palette.primary },
    name: { color: palette.muted, flexShrink: 1, fontSize: 12, fontWeight: '600' },
    onPrimary: { color: palette.primaryText },
    reactions: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.xs, paddingTop: 3 },
    sender: {
      alignItems: 'center',
      flexDirection: 'row',
      gap: 6,
      paddingBottom: 3,
      paddingStart: spacing.xs,
    },
    sending: { opacity: 0.6 },
    text: { color: palette.text, fontSize: 16, maxWidth: '100%' }, // else a browser lets a long link stick out
    theirBubble: {
      backgroundColor: palette.surface,
      borderBottomStartRadius: 6,
      borderColor: palette.border,
    },
    theirs: { alignSelf: 'flex-start', maxWidth: '80%' },
    time: { color: palette.muted, fontSize: 11 },
  })
