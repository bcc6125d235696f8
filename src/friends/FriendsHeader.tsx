import { router } from 'expo-router'
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { useTranslation } from '../i18n/i18n'
import type { Id } from '../services/records/common'
import type { FriendGroup } from '../services/records/friends'
import { ArrowScrollRow } from '../ui/ArrowScrollRow'
import { Chip } from '../ui/Chip'
import { IconButton } from '../ui/IconButton'
import { Input } from '../ui/Input'
import { Text } from '../ui/Text'
import { type Palette, spacing, useThemedStyles } from '../ui/theme'
import { FriendSortDropdown } from './FriendSortDropdown'
import type { FriendSort } from './friendOrder'
import { setFriendSort } from './friendSort'
import { FriendRequestsPanel } from './requests/FriendRequestsPanel'

export interface FriendsHeaderProps {
  /** Of all friends, also while a search shows a few. Absent: not known yet. */
  count?: number
  query: string
  onQuery(query: string): void
  /** Those whose names fit the search, and the chosen one: it narrows the list all the same. */
  groups: readonly FriendGroup[]
  findsNoGroup: boolean
  /** Null: everyone. */
  groupId: Id | null
  onGroup(groupId: Id | null): void
  sort: FriendSort
  cards: ReactNode
  children: ReactNode
}

/** What stands above the friends, and scrolls with them. */
export function FriendsHeader({
  count,
  query,
  onQuery,
  groups,
  findsNoGroup,
  groupId,
  onGroup,
  sort,
  cards,
  children,
}: FriendsHeaderProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  return (
    <View style={styles.header}>
      <Input
        aria-label={t('friendsList.search')}
        placeholder={t('friendsList.search')}
        value={query}
        onChangeText={onQuery}
        autoCorrect={false}
      />
      <Text role="heading" style={styles.title}>
        {t('friendsList.groups')}
      </Text>
      <ArrowScrollRow contentContainerStyle={styles.chips} keyboardShouldPersistTaps="handled">
        <IconButton
          icon="add"
          label={t('friendsList.addGroup')}
          onPress={() => router.navigate('/settings/friend-groups?new=1')}
        />
        <Chip
          label={t('friendsList.allFriends')}
          accessibilityLabel={t('a11y.groupAll')}
          selected={groupId === null}
          onPress={() => onGroup(null)}
        />
        {groups.map(({ id, name }) => (
          <Chip
            key={id}
            label={name}
            accessibilityLabel={t('a11y.groupChip', { name })}
            selected={groupId === id}
            onPress={() => onGroup(groupId === id ? null : id)}
          />
        ))}
      </ArrowScrollRow>
      {findsNoGroup ? <Text style={styles.hint}>{t('friendsList.noGroupMatch')}</Text> : null}
      <FriendRequestsPanel />
      {cards}
      {count === undefined ? null : (
        <View style={styles.heading}>
          <Text role="heading" style={[styles.title, styles.fill]}>
            {t('buddies.myFriends', { count })}
          </Text>
          <FriendSortDropdown value={sort} onChange={setFriendSort} />
        </View>
      )}
      {children}
    </View>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    chips: { alignItems: 'center', gap: spacing.sm },
    fill: { flex: 1 },
    header: {
      gap: spacing.md,
      marginHorizontal: 'auto',
      maxWidth: 640,
      overflow: 'hidden',
      paddingHorizontal: spacing.md,
      paddingTop: spacing.md,
      width: '100%',
    },
    heading: { alignItems: 'center', flexDirection: 'row', gap: spacing.sm },
    hint: { color: palette.muted, fontSize: 14 },
    title: { color: palette.text, fontSize: 17, fontWeight: '700' },
  })
