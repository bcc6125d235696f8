import { LegendList, type LegendListRef } from '@legendapp/list/react-native'
import { memo, type ReactElement, useEffect, useMemo, useRef } from 'react'
import { ActivityIndicator, Pressable, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { useTranslation } from '../i18n/i18n'
import { dragHidesKeyboard, pressesWhileTyping } from '../platform/keyboard'
import type { Id } from '../services/records/common'
import type { Friend } from '../services/records/friends'
import { Avatar } from '../ui/Avatar'
import { tapFeedback } from '../ui/feedback'
import { Glyph } from '../ui/Glyph'
import { useSides } from '../ui/sides'
import { Text } from '../ui/Text'
import { useTabBarSpace } from '../ui/tabBar'
import { type Palette, spacing, usePalette, useThemedStyles } from '../ui/theme'
import { lastSeenText } from './presence'

const ONLINE = '#22C55E'
const OFFLINE = '#E5484D'

export interface FriendListProps {
  friends: readonly Friend[]
  header: ReactElement
  /** In place of friends; null: they are still to come. */
  empty: ReactElement | null
  now: number
  /** Whose chat is being opened. */
  opening: Id | null
  onOpen(friend: Friend): void
  onMenu(friend: Friend): void
  refreshing: boolean
  onRefresh(): void
  /** Names what the list shows: another place begins at the top. */
  place: string
  style?: StyleProp<ViewStyle>
}

/** The one file that knows the list's package. */
export function FriendList({
  friends,
  header,
  empty,
  now,
  opening,
  onOpen,
  onMenu,
  refreshing,
  onRefresh,
  place,
  style,
}: FriendListProps) {
  const styles = useThemedStyles(makeStyles)
  const space = useTabBarSpace()
  const { start, end } = useSides()
  const list = useRef<LegendListRef>(null)
  const latest = useRef({ onOpen, onMenu })
  useEffect(() => {
    latest.current = { onOpen, onMenu }
  })
  const actions = useMemo<RowActions>(
    () => ({ open: friend => latest.current.onOpen(friend), menu: friend => latest.current.onMenu(friend) }),
    [],
  )
  // biome-ignore lint/correctness/useExhaustiveDependencies: for another place, whatever it is
  useEffect(() => {
    void list.current?.scrollToOffset({ offset: 0, animated: false })
  }, [place])

  const more = useMemo(() => ({ now, opening }), [now, opening])
  return (
    <View testID="friends" style={[styles.screen, { paddingEnd: end, paddingStart: start }, style]}>
      <LegendList
        ref={list}
        data={friends}
        extraData={more}
        keyExtractor={keyOf}
        renderItem={({ item }) => (
          <FriendRow friend={item} now={now} opening={opening === item.id} actions={actions} />
        )}
        estimatedItemSize={68}
        drawDistance={100}
        recycleItems
        ListHeaderComponent={header}
        ListEmptyComponent={empty ?? undefined}
        refreshing={refreshing}
        onRefresh={onRefresh}
        contentContainerStyle={{ paddingBottom: space }}
        style={styles.fill}
        {...pressesWhileTyping}
        {...dragHidesKeyboard}
      />
    </View>
  )
}

const keyOf = ({ id }: Friend) => id

interface RowActions {
  open(friend: Friend): void
  menu(friend: Friend): void
}

interface FriendRowProps {
  friend: Friend
  now: number
  opening: boolean
  actions: RowActions
}

const FriendRow = memo(function FriendRow({ friend, now, opening, actions }: FriendRowProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const palette = usePalette()
  const { online, birthday_today: hasBirthday, avatar_url } = friend
  const name = friend.display_name || t('nearby.anonymous')
  const seen = lastSeenText(friend, now)
  const label = [
    name,
    t(online ? 'friendsList.statusOnline' : 'friendsList.statusOffline'),
    hasBirthday && t('birthday.rowA11y'),
  ]
  return (
    <View style={styles.row}>
      <Pressable
        role="button"
        aria-label={label.filter(Boolean).join(', ')}
        accessibilityHint={t('friendsList.openChatHint')}
        onPress={() => {
          tapFeedback()
          actions.open(friend)
        }}
        style={({ pressed }) => [styles.main, pressed && styles.pressed]}
      >
        <View>
          <Avatar uri={avatar_url} name={friend.display_name} size={44} />
          <View style={styles.ring}>
            <View style={[styles.dot, online ? styles.online : styles.offline]} />
          </View>
        </View>
        <View style={styles.texts}>
          <View style={styles.nameLine}>
            <Text numberOfLines={1} style={styles.name}>
              {name}
            </Text>
            {hasBirthday ? <Glyph mci="cake-variant" size={16} color={palette.primary} /> : null}
          </View>
          {seen ? <Text style={[styles.seen, online && styles.seenOnline]}>{seen}</Text> : null}
        </View>
        {opening ? <ActivityIndicator color={palette.primary} /> : null}
      </Pressable>
      <View style={styles.divider} />
      <Pressable
        role="button"
        aria-label={t('friendMenu.a11y', { name })}
        onPress={() => {
          tapFeedback()
          actions.menu(friend)
        }}
        style={({ pressed }) => [styles.more, pressed && styles.pressed]}
      >
        <Glyph name="ellipsis-vertical" size={20} color={palette.muted} />
      </Pressable>
    </View>
  )
})

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    divider: { backgroundColor: palette.border, height: 28, width: 1 },
    dot: { borderRadius: 5, height: 10, width: 10 },
    fill: { flex: 1 },
    main: {
      alignItems: 'center',
      flex: 1,
      flexDirection: 'row',
      gap: spacing.md,
      minHeight: 60,
      paddingVertical: spacing.xs,
    },
    more: { alignItems: 'center', height: 44, justifyContent: 'center', width: 44 },
    name: { color: palette.text, flexShrink: 1, fontSize: 16, fontWeight: '600' },
    nameLine: { alignItems: 'center', flexDirection: 'row', gap: spacing.xs },
    offline: { backgroundColor: OFFLINE, opacity: 0.55 },
    online: { backgroundColor: ONLINE },
    pressed: { opacity: 0.6 },
    ring: {
      backgroundColor: palette.background,
      borderRadius: 7,
      bottom: -1,
      end: -1,
      padding: 2,
      position: 'absolute',
    },
    row: {
      alignItems: 'center',
      flexDirection: 'row',
      gap: spacing.xs,
      marginHorizontal: 'auto', // a browser's list takes no other way to its middle
      maxWidth: 640,
      paddingHorizontal: spacing.md,
      width: '100%',
    },
    screen: { backgroundColor: palette.background, flex: 1 },
    seen: { color: palette.muted, fontSize: 13 },
    seenOnline: { color: palette.success },
    texts: { flex: 1, gap: 2 },
  })
