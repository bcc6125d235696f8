import { router } from 'expo-router'
import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { useTranslation } from '../../i18n/i18n'
import type { Friend, FriendGroup } from '../../services/records/friends'
import { Button } from '../../ui/Button'
import { CheckRow } from '../../ui/CheckRow'
import { BottomSheet } from '../../ui/Sheet'
import { Text } from '../../ui/Text'
import { type Palette, useThemedStyles } from '../../ui/theme'
import type { FriendLists } from '../friendLists'
import { chipAction } from './groupLists'

export interface FriendGroupsSheetProps {
  /** Null: closed. */
  friend: Friend | null
  groups: readonly FriendGroup[]
  lists: FriendLists
  onClose(): void
}

/** The groups of one friend. */
export function FriendGroupsSheet({ friend, groups, lists, onClose }: FriendGroupsSheetProps) {
  const { t } = useTranslation()
  const name = friend?.display_name || t('nearby.anonymous')
  return (
    <BottomSheet
      visible={friend !== null}
      title={t('friendMenu.groupsTitle', { name })}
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
      {friend ? <Ticks friend={friend} groups={groups} lists={lists} /> : null}
    </BottomSheet>
  )
}

function Ticks({
  friend,
  groups,
  lists,
}: Pick<FriendGroupsSheetProps, 'groups' | 'lists'> & { friend: Friend }) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const [note, setNote] = useState<string | null>(null)
  const toggle = (group: FriendGroup) => {
    const action = chipAction(group, friend.id)
    if (action === 'blocked_min') setNote(t('friendGroups.minMembers'))
    else if (action === 'blocked_shared') setNote(t('friendGroups.cannotRemoveShared'))
    else {
      setNote(null)
      void lists.setMember(group.id, friend.id, action === 'add')
    }
  }
  return (
    <>
      {groups.length === 0 ? <Text style={styles.hint}>{t('friendGroups.empty')}</Text> : null}
      {groups.map(group => (
        <CheckRow
          key={group.id}
          label={group.name}
          checked={group.member_ids.includes(friend.id)}
          onToggle={() => toggle(group)}
        />
      ))}
      {note ? (
        <Text role="alert" style={styles.note}>
          {note}
        </Text>
      ) : null}
    </>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    hint: { color: palette.muted, fontSize: 15 },
    note: { color: palette.danger, fontSize: 14 },
  })
