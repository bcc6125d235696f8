import { router } from 'expo-router'
import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { useTranslation } from '../../i18n/i18n'
import { errorMessage } from '../../services/errorMessage'
import type { Id } from '../../services/records/common'
import type { Friend, FriendGroup } from '../../services/records/friends'
import { Button } from '../../ui/Button'
import { CheckRow } from '../../ui/CheckRow'
import { EmptyState } from '../../ui/EmptyState'
import { showError } from '../../ui/popups'
import { BottomSheet } from '../../ui/Sheet'
import { Text } from '../../ui/Text'
import { type Palette, useThemedStyles } from '../../ui/theme'
import { useGuarded } from '../../ui/useGuarded'
import { useRuns } from '../../ui/useRuns'
import type { FriendLists } from './friendLists'
import { chipAction } from './groupLists'

export interface FriendGroupsSheetProps {
  /** Null: closed. */
  friend: Friend | null
  groups: readonly FriendGroup[]
  lists: FriendLists
  onClose(): void
}

export function FriendGroupsSheet({ friend, ...props }: FriendGroupsSheetProps) {
  return friend ? <GroupsOf friend={friend} {...props} /> : null
}

/** The groups of one friend. */
function GroupsOf({ friend, groups, lists, onClose }: FriendGroupsSheetProps & { friend: Friend }) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const begin = useRuns()
  const [changing, setChanging] = useState<Id | null>(null)
  const [note, setNote] = useState<string | null>(null)
  const toggle = useGuarded(async (group: FriendGroup) => {
    const action = chipAction(group, friend.id)
    if (action === 'blocked_min') setNote(t('friendGroups.minMembers'))
    else if (action === 'blocked_shared') setNote(t('friendGroups.cannotRemoveShared'))
    else {
      const isHere = begin()
      setNote(null)
      setChanging(group.id)
      await lists.setMember(group.id, friend.id, action === 'add', error => {
        const message = errorMessage(t, error)
        if (isHere()) setNote(message)
        else showError(message)
      })
      setChanging(null)
    }
  })
  return (
    <BottomSheet
      visible
      title={t('friendMenu.groupsTitle', { name: friend.display_name || t('nearby.anonymous') })}
      closeLabel={t('friendMenu.close')}
      onClose={onClose}
      footer={
        <>
          <Button
            variant="secondary"
            icon="add"
            label={t('friendMenu.createGroup')}
            onPress={() => {
              onClose()
              setTimeout(() => router.navigate('/settings/friend-groups?new=1'), 0) // once the window has gone
            }}
          />
          <Button label={t('friendMenu.done')} onPress={onClose} />
        </>
      }
    >
      {groups.length === 0 ? <EmptyState icon="people-outline" text={t('friendGroups.empty')} /> : null}
      {groups.map(group => (
        <CheckRow
          key={group.id}
          label={group.name}
          checked={group.member_ids.includes(friend.id)}
          busy={changing === group.id}
          disabled={changing !== null}
          onToggle={() => void toggle.run(group)}
        />
      ))}
      {note ? (
        <Text role="alert" style={styles.note}>
          {note}
        </Text>
      ) : null}
    </BottomSheet>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    note: { color: palette.danger, fontSize: 14 },
  })
