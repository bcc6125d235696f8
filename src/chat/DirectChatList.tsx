import { LegendList, type LegendListRef } from '@legendapp/list/react-native'
import { type ReactElement, useEffect, useMemo, useRef } from 'react'
import { StyleSheet, View, type ViewStyle } from 'react-native'
import { pressesWhileTyping } from '../platform/keyboard'
import type { DirectChat } from '../services/records/chat'
import type { Id } from '../services/records/common'
import { useSides } from '../ui/sides'
import { type Palette, spacing, useThemedStyles } from '../ui/theme'
import { DirectChatRow } from './ChatListRow'

export interface DirectChatListProps {
  chats: readonly DirectChat[]
  userId: Id
  isUnread(roomId: Id): boolean
  onOpen(roomId: Id): void
  onDelete(roomId: Id): void
  refreshing: boolean
  onRefresh(): void
  /** Another search begins at its first result. */
  query: string
  /** While the rows have only just moved. */
  untouchable: ViewStyle | undefined
  /** Free below the last row. */
  space: number
  above: ReactElement
  below: ReactElement | null
}

/** The one file here that knows the list's package. */
export function DirectChatList({
  chats,
  userId,
  isUnread,
  onOpen,
  onDelete,
  refreshing,
  onRefresh,
  query,
  untouchable,
  space,
  above,
  below,
}: DirectChatListProps) {
  const styles = useThemedStyles(makeStyles)
  const { start, end } = useSides()
  const list = useRef<LegendListRef>(null)
  const count = chats.length
  const isEmpty = count === 0
  // biome-ignore lint/correctness/useExhaustiveDependencies: for another search, and when the last row leaves a gap
  useEffect(() => {
    void list.current?.scrollToOffset({ offset: 0, animated: false })
  }, [query, isEmpty])
  const more = useMemo(() => ({ isUnread, count, untouchable }), [isUnread, count, untouchable])
  return (
    <View testID="chats" style={[styles.screen, { paddingEnd: end, paddingStart: start }]}>
      <LegendList
        ref={list}
        data={chats}
        extraData={more}
        keyExtractor={keyOf}
        renderItem={({ item, index }) => (
          <View style={[styles.row, untouchable]}>
            <DirectChatRow
              chat={item}
              userId={userId}
              isUnread={isUnread(item.room_id)}
              isFirst={index === 0}
              isLast={index === count - 1}
              onOpen={() => onOpen(item.room_id)}
              onDelete={() => onDelete(item.room_id)}
            />
          </View>
        )}
        estimatedItemSize={64}
        drawDistance={100}
        recycleItems
        ListHeaderComponent={above}
        ListFooterComponent={below}
        refreshing={refreshing}
        onRefresh={onRefresh}
        contentContainerStyle={{ paddingBottom: space }}
        style={styles.fill}
        {...pressesWhileTyping}
      />
    </View>
  )
}

const keyOf = ({ room_id }: DirectChat) => room_id

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    fill: { flex: 1 },
    row: { marginHorizontal: 'auto', maxWidth: 640, paddingHorizontal: spacing.md, width: '100%' },
    screen: { backgroundColor: palette.background, flex: 1 },
  })
