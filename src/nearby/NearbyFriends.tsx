import { StyleSheet, View } from 'react-native'
import { useTranslation } from '../i18n/i18n'
import type { FriendGroup } from '../services/records/friends'
import { Chip } from '../ui/Chip'
import { Text } from '../ui/Text'
import { type Palette, spacing, textStart, useThemedStyles } from '../ui/theme'
import type { FriendsFilter } from './nearbyFeed'

export interface NearbyFriendsProps {
  friends: FriendsFilter
  groups: readonly FriendGroup[]
  onChange(friends: FriendsFilter): void
}

/** Only what friends have opened, or one group of them. */
export function NearbyFriends({ friends, groups, onChange }: NearbyFriendsProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const title = t('nearby.friendsFilterTitle')
  return (
    <View style={styles.filter}>
      <Text role="heading" style={styles.title}>
        {title}
      </Text>
      <View role="group" aria-label={title} style={styles.chips}>
        <Chip
          size="sm"
          icon="account-group"
          label={t('nearby.friendsOnly')}
          selected={friends !== null}
          onPress={() => onChange(friends === null ? 'all' : null)}
        />
        {friends === null
          ? null
          : groups.map(({ id, name }) => (
              <Chip
                key={id}
                size="sm"
                label={name}
                selected={id === friends}
                onPress={() => onChange(id === friends ? 'all' : id)}
              />
            ))}
      </View>
    </View>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    chips: { flexDirection: 'row', flexShrink: 1, flexWrap: 'wrap', gap: spacing.sm },
    filter: {
      alignItems: 'center',
      columnGap: spacing.md,
      flexDirection: 'row',
      flexWrap: 'wrap',
      rowGap: spacing.xs,
    },
    title: { color: palette.text, fontSize: 15, fontWeight: '600', textAlign: textStart },
  })
