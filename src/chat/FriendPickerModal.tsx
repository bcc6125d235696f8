import { ActivityIndicator, Pressable, StyleSheet, View } from 'react-native'
import { useTranslation } from '../i18n/i18n'
import { friendsApi } from '../services/api'
import type { Id } from '../services/records/common'
import type { Friend } from '../services/records/friends'
import { Avatar } from '../ui/Avatar'
import { Button } from '../ui/Button'
import { EmptyState } from '../ui/EmptyState'
import { tapFeedback } from '../ui/feedback'
import { Glyph } from '../ui/Glyph'
import { InlineIconText } from '../ui/IconText'
import { NotLoaded } from '../ui/NotLoaded'
import { BottomSheet } from '../ui/Sheet'
import { Text } from '../ui/Text'
import { type Palette, spacing, usePalette, useThemedStyles } from '../ui/theme'
import { useLoaded } from '../ui/useLoaded'

export interface FriendPickerModalProps {
  visible: boolean
  /** Whose chat is being opened. */
  opening: Id | null
  onClose(): void
  onPick(friend: Friend): void
}

/** With whom to begin a chat. */
export function FriendPickerModal({ visible, onClose, ...props }: FriendPickerModalProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  return (
    <BottomSheet
      visible={visible}
      title={t('dm.pickTitle')}
      closeLabel={t('group.close')}
      onClose={onClose}
      footer={<Button variant="secondary" label={t('group.close')} onPress={onClose} />}
    >
      <InlineIconText text={t('dm.pickHint')} style={styles.hint} />
      <Friends {...props} />
    </BottomSheet>
  )
}

/** Drawn anew, and so asked for anew, each time the window opens. */
function Friends({ opening, onPick }: Pick<FriendPickerModalProps, 'opening' | 'onPick'>) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const palette = usePalette()
  const { reply, error, load } = useLoaded(friendsApi.list)
  if (!reply) return <NotLoaded error={error} load={load} />
  if (reply.friends.length === 0) return <EmptyState icon="people-outline" text={t('dm.noFriends')} />
  return reply.friends.map(friend => (
    <Pressable
      key={friend.id}
      role="button"
      aria-label={friend.display_name || t('nearby.anonymous')}
      disabled={opening !== null}
      onPress={() => {
        tapFeedback()
        onPick(friend)
      }}
      style={({ pressed }) => [styles.row, pressed && styles.pressed]}
    >
      <Avatar uri={friend.avatar_url} name={friend.display_name} size={44} />
      <View style={styles.texts}>
        <Text numberOfLines={1} style={styles.name}>
          {friend.display_name || t('nearby.anonymous')}
        </Text>
      </View>
      {opening === friend.id ? (
        <ActivityIndicator color={palette.primary} />
      ) : (
        <Glyph name="chatbubble-outline" size={22} color={palette.primary} />
      )}
    </Pressable>
  ))
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    hint: { color: palette.muted, fontSize: 14 },
    name: { color: palette.text, fontSize: 16, fontWeight: '500' },
    pressed: { opacity: 0.6 },
    row: { alignItems: 'center', flexDirection: 'row', gap: spacing.md, minHeight: 52 },
    texts: { alignItems: 'flex-start', flex: 1 },
  })
