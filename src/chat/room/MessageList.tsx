import { LegendList, type LegendListRef } from '@legendapp/list/react-native'
import { memo, useCallback, useEffect, useMemo, useRef, useState } from 'react'
import { ActivityIndicator, StyleSheet, View, type ViewStyle } from 'react-native'
import { useTranslation } from '../../i18n/i18n'
import { shownDay } from '../../i18n/today'
import { pressesWhileTyping } from '../../platform/keyboard'
import type { Person } from '../../services/records/common'
import { EmptyState } from '../../ui/EmptyState'
import { LoadErrorState } from '../../ui/LoadErrorState'
import { Text } from '../../ui/Text'
import { type Palette, spacing, usePalette, useThemedStyles } from '../../ui/theme'
import { messageStatus } from '../session/messageRules'
import { personSeen } from '../session/roomSession'
import { type ChatRow, isJustWritten } from '../session/rows'
import { retry } from '../session/sending'
import { useChat } from '../session/useChat'
import { dayLabel, type ListItem, withDays } from './days'
import { MessageRow, type RowActions } from './MessageRow'

/** Where everything in a chat stands. Its list is as wide as the window, so that a wheel scrolls it from anywhere. */
export const chatColumn: ViewStyle = { alignSelf: 'center', maxWidth: 720, width: '100%' }

export interface MessageListProps {
  /** These must stay the same functions. */
  onLongPress(row: ChatRow): void
  onMedia(id: string): void
  onPerson(person: Person): void
}

/** The messages, the newest at the bottom. The one file that knows the list's package. */
export const MessageList = memo(function MessageList({ onLongPress, onMedia, onPerson }: MessageListProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const palette = usePalette()
  const { session, rows, loading, hasHistory, loadingOlder, closed, connected } = useChat()
  const list = useRef<LegendListRef>(null)
  const items = useItems(rows)
  const actions = useMemo<RowActions>(
    () => ({
      retry,
      react: session.react,
      fail: session.setError,
      openMenu: onLongPress,
      view: onMedia,
      enlarge: onPerson,
    }),
    [session, onLongPress, onMedia, onPerson],
  )
  const renderItem = useCallback(
    ({ item }: { item: ListItem }) => <Item item={item} actions={actions} />,
    [actions],
  )

  const newest = rows.at(-1)
  const justWritten = newest && isJustWritten(newest) ? newest.id : null
  useEffect(() => {
    if (justWritten) void list.current?.scrollToEnd({ animated: false }) // also from further up
  }, [justWritten])

  if (loading && rows.length === 0) {
    return <ActivityIndicator style={styles.fill} color={palette.primary} aria-label={t('common.loading')} />
  }
  if (rows.length === 0) {
    if (!hasHistory && !closed) {
      return (
        <View style={[styles.fill, styles.centred]}>
          <LoadErrorState
            message={t(connected ? 'errors.generic' : 'errors.network_error')}
            onRetry={session.reload}
          />
        </View>
      )
    }
    return (
      <View style={[styles.fill, styles.centred]}>
        {closed ? null : <EmptyState icon="chatbubble-ellipses-outline" text={t('chat.empty')} />}
      </View>
    )
  }
  return (
    <View testID="messages" style={styles.fill}>
      <LegendList
        ref={list}
        data={items}
        keyExtractor={keyOf}
        getItemType={typeOf}
        renderItem={renderItem}
        estimatedItemSize={64}
        recycleItems={false}
        initialScrollAtEnd
        alignItemsAtEnd
        maintainScrollAtEnd={{ animated: false }}
        maintainVisibleContentPosition={{ data: true, size: true }}
        onStartReached={session.loadOlder}
        onStartReachedThreshold={1}
        ListHeaderComponent={
          loadingOlder ? (
            <ActivityIndicator
              style={styles.older}
              color={palette.primary}
              aria-label={t('chat.loadingOlder')}
            />
          ) : null
        }
        contentContainerStyle={styles.content}
        style={styles.fill}
        {...pressesWhileTyping}
      />
    </View>
  )
})

const keyOf = ({ row }: ListItem) => row.id
const typeOf = ({ row }: ListItem) => (row.media ? 'media' : row.voice ? 'voice' : (row.kind ?? 'text'))

function useItems(rows: readonly ChatRow[]): ListItem[] {
  const day = shownDay()
  const [last, setLast] = useState(() => ({ rows, day, items: withDays(rows, []) }))
  if (last.rows === rows && last.day === day) return last.items
  const items = withDays(rows, last.items)
  setLast({ rows, day, items })
  return items
}

const senderOf = ({ sender_id }: ChatRow, people: readonly Person[]) =>
  people.find(({ id }) => id === sender_id) ?? personSeen(sender_id)

/** Looks up what a row needs of the room, so that the row itself is drawn again only when that has changed. */
function Item({ item: { row, startsDay }, actions }: { item: ListItem; actions: RowActions }) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const { userId, people, isGroup, closed, receipts, now } = useChat()
  const isMine = row.sender_id === userId
  const hasStatus = isMine && row.state === 'sent' && row.kind !== 'system'
  const day = startsDay && dayLabel(t, row.created_at, now)
  return (
    <View style={[chatColumn, styles.item]}>
      {day ? (
        <Text role="heading" style={styles.day}>
          {day}
        </Text>
      ) : null}
      <MessageRow
        row={row}
        userId={userId}
        sender={isGroup && !isMine ? senderOf(row, people) : undefined}
        status={hasStatus ? messageStatus(row.created_at, userId, receipts) : undefined}
        closed={closed}
        actions={actions}
      />
    </View>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    centred: { justifyContent: 'center', padding: spacing.lg },
    content: { paddingBottom: spacing.sm, paddingTop: spacing.sm },
    day: {
      alignSelf: 'center',
      color: palette.muted,
      fontSize: 13,
      fontWeight: '600',
      paddingVertical: spacing.sm,
      textAlign: 'center',
    },
    fill: { flex: 1 },
    item: { paddingHorizontal: spacing.md, paddingVertical: 3 },
    older: { paddingVertical: spacing.md },
  })
