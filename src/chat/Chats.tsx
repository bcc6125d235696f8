import { router } from 'expo-router'
import { type ReactNode, useCallback, useMemo, useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { useRequiredSession } from '../account/session'
import { FriendRequestsPanel } from '../friends/requests/FriendRequestsPanel'
import { loadFriendRequests, useFriendRequests } from '../friends/requests/friendRequests'
import { useTranslation } from '../i18n/i18n'
import type { Id } from '../services/records/common'
import type { Friend } from '../services/records/friends'
import { useRealtime } from '../shell/realtime/realtime'
import { EmptyState } from '../ui/EmptyState'
import { tapFeedback } from '../ui/feedback'
import { GlowIcon } from '../ui/GlowIcon'
import { Input } from '../ui/Input'
import { Live } from '../ui/Live'
import { NotLoaded } from '../ui/NotLoaded'
import { openRoute } from '../ui/openRoute'
import { useSides } from '../ui/sides'
import { Text } from '../ui/Text'
import { useTabBarSpace } from '../ui/tabBar'
import { type Palette, spacing, useThemedStyles } from '../ui/theme'
import { useOnFocus } from '../ui/useOnFocus'
import { useRefresh } from '../ui/useRefresh'
import { useRowsMoved } from '../ui/useRowsMoved'
import { useUntilLeft } from '../ui/useUntilLeft'
import { mayDeleteForEveryone, peopleOf } from './activityChats'
import { ChatDeleteDialog } from './ChatDeleteDialog'
import { ActivityChatRow } from './ChatListRow'
import { chatMatches } from './chatSearch'
import { DirectChatList } from './DirectChatList'
import { useDirectChat } from './direct/useDirectChat'
import { FriendPickerModal } from './FriendPickerModal'
import { useUnreadRoom } from './unread/unreadChats'
import { useDirectChats } from './useDirectChats'
import { useRoomTitles } from './useRoomTitles'

const ROUND_BUTTON = 56

const openChat = (id: Id) => router.navigate({ pathname: '/chat/[id]', params: { id } })

interface Deletion {
  roomId: Id | null
  /** Stays until the next one, since the window still shows it while it fades. */
  forEveryone: boolean
}

/** The tab with all chats: those with friends, and those of activities. */
export function Chats() {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const space = useTabBarSpace()
  const { end } = useSides()
  const { userId } = useRequiredSession()
  const { rooms } = useRealtime()
  const { chats, error, load, loadAll, drop, knowsRooms } = useDirectChats()
  const isUnread = useUnreadRoom()
  const titleOf = useRoomTitles(rooms)
  const refresh = useRefresh(() => Promise.all([loadAll(), loadFriendRequests()]))
  const [query, setQuery] = useState('')
  const [deleting, setDeleting] = useState<Deletion>({ roomId: null, forEveryone: true })
  const [picking, setPicking] = useUntilLeft(false)
  const direct = useDirectChat()
  const closeDeletion = useCallback(() => setDeleting(now => ({ ...now, roomId: null })), [])
  useOnFocus(useCallback(() => closeDeletion, [closeDeletion])) // a chat has opened

  const someone = t('nearby.anonymous')
  const shownChats = useMemo(
    () =>
      (chats ?? []).filter(({ friend, last_message }) =>
        chatMatches(query, [friend.display_name || someone, last_message?.body]),
      ),
    [chats, query, someone],
  )
  const shownRooms = rooms.filter(room =>
    chatMatches(query, [...peopleOf(room).map(({ display_name }) => display_name || someone), titleOf(room)]),
  )
  const untouchable = useRowsMoved([
    ...useFriendRequests().map(({ id }) => id), // they stand above, and push the chats down
    ...shownChats.map(({ room_id }) => room_id),
    ...shownRooms.map(({ intentId }) => intentId),
  ])
  const hasChats = Boolean(chats?.length) || rooms.length > 0
  const isLoading = chats === null || (!hasChats && !knowsRooms)
  const pick = ({ id }: Friend) => {
    const known = chats?.find(({ friend }) => friend.id === id)
    if (known) openChat(known.room_id)
    else direct.open(id)
  }

  return (
    <>
      <DirectChatList
        chats={shownChats}
        userId={userId}
        isUnread={isUnread}
        onOpen={openChat}
        onDelete={roomId => setDeleting({ roomId, forEveryone: true })}
        {...refresh}
        query={query}
        untouchable={untouchable}
        space={space + ROUND_BUTTON + spacing.md}
        above={
          <Section>
            <Input
              aria-label={t('friends.search')}
              placeholder={t('friends.search')}
              value={query}
              onChangeText={setQuery}
              autoCorrect={false}
              returnKeyType="search"
            />
            <FriendRequestsPanel />
            {hasChats && shownChats.length === 0 && shownRooms.length === 0 ? (
              <Live>
                <EmptyState icon="search-outline" text={t('friends.noMatch')} />
              </Live>
            ) : null}
            {isLoading ? <NotLoaded error={error} load={load} /> : null}
            {hasChats || isLoading ? null : (
              <EmptyState
                icon="chatbubbles-outline"
                text={t('friends.noChats')}
                action={{ label: t('friends.findActivity'), onPress: () => openRoute(router, '/') }}
              />
            )}
            {shownChats.length > 0 ? (
              <Text role="heading" style={[styles.title, styles.aboveRows]}>
                {t('dm.section')}
              </Text>
            ) : null}
          </Section>
        }
        below={
          shownRooms.length === 0 ? null : (
            <Section>
              <Text role="heading" style={styles.title}>
                {t('friends.chats')}
              </Text>
              <View style={untouchable}>
                {shownRooms.map((room, index) => (
                  <ActivityChatRow
                    key={room.intentId}
                    people={peopleOf(room)}
                    title={titleOf(room)}
                    isUnread={isUnread(room.intentId)}
                    isFirst={index === 0}
                    isLast={index === shownRooms.length - 1}
                    onOpen={() => openChat(room.intentId)}
                    onDelete={() =>
                      setDeleting({ roomId: room.intentId, forEveryone: mayDeleteForEveryone(room) })
                    }
                  />
                ))}
              </View>
            </Section>
          )
        }
      />
      <Pressable
        role="button"
        aria-label={t('dm.newChatA11y')}
        onPress={() => {
          tapFeedback()
          setPicking(true)
        }}
        style={({ pressed }) => [
          styles.button,
          { bottom: space, end: end + spacing.md },
          pressed && styles.pressed,
        ]}
      >
        <GlowIcon name="create" size="lg" variant="filled" />
      </Pressable>
      <FriendPickerModal
        visible={picking}
        opening={direct.opening}
        onClose={() => setPicking(false)}
        onPick={pick}
      />
      <ChatDeleteDialog
        roomId={deleting.roomId}
        canDeleteForEveryone={deleting.forEveryone}
        onClose={closeDeletion}
        onDeleted={() => {
          if (deleting.roomId) drop(deleting.roomId)
          void load()
        }}
      />
    </>
  )
}

function Section({ children }: { children: ReactNode }) {
  return <View style={useThemedStyles(makeStyles).section}>{children}</View>
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    aboveRows: { paddingBottom: spacing.md },
    button: { position: 'absolute' },
    pressed: { opacity: 0.6 },
    section: {
      gap: spacing.md,
      marginHorizontal: 'auto', // the list's own views know no alignment in a browser
      maxWidth: 640,
      paddingHorizontal: spacing.md,
      paddingTop: spacing.md,
      width: '100%',
    },
    title: { color: palette.text, fontSize: 17, fontWeight: '700' },
  })
