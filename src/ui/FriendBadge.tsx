import { StyleSheet, View } from 'react-native'
import { useTranslation } from '../i18n/i18n'
import { IconText } from './IconText'
import { Text } from './Text'
import { type Palette, useThemedStyles } from './theme'

/** Nothing for the user's own entries, where the question makes no sense. */
export function FriendBadge({ isFriend }: { isFriend?: boolean | null }) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  if (isFriend == null) return null
  const caption = t(isFriend ? 'friendBadge.friend' : 'friendBadge.notFriend')
  return (
    <View accessible aria-label={caption} style={[styles.pill, isFriend ? styles.friend : styles.stranger]}>
      {isFriend ? (
        <IconText mci="handshake-outline" numberOfLines={1} style={[styles.caption, styles.friendText]}>
          {caption}
        </IconText>
      ) : (
        <Text numberOfLines={1} style={[styles.caption, styles.strangerText]}>
          {caption}
        </Text>
      )}
    </View>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    caption: { fontSize: 11, fontWeight: '600' },
    friend: { backgroundColor: palette.successBg, borderColor: palette.success },
    friendText: { color: palette.success },
    pill: {
      alignSelf: 'center',
      borderRadius: 999,
      borderWidth: 1,
      paddingHorizontal: 6,
      paddingVertical: 1,
    },
    stranger: { backgroundColor: palette.surface, borderColor: palette.border },
    strangerText: { color: palette.muted },
  })
