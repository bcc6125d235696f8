import { useLocalSearchParams } from 'expo-router'
import { type ComponentRef, useEffect, useRef, useState } from 'react'
import { StyleSheet, type TextInput, View } from 'react-native'
import { useRequiredSession } from '../../account/session'
import { currentLanguage, useTranslation } from '../../i18n/i18n'
import { filterText } from '../../profile/interests/tags'
import { friendsApi } from '../../services/api'
import { errorMessage } from '../../services/errorMessage'
import type { Id } from '../../services/records/common'
import type { Friend, FriendGroup, SharedFriendGroup } from '../../services/records/friends'
import { Button } from '../../ui/Button'
import { EmptyState } from '../../ui/EmptyState'
import { FieldLabel } from '../../ui/FieldLabel'
import { InlineIconText } from '../../ui/IconText'
import { Input } from '../../ui/Input'
import { NotLoaded } from '../../ui/NotLoaded'
import { showError, showPopup } from '../../ui/popups'
import { Screen } from '../../ui/Screen'
import { SentForm } from '../../ui/sentForm'
import { Text } from '../../ui/Text'
import { type Palette, spacing, useThemedStyles } from '../../ui/theme'
import { useGuarded } from '../../ui/useGuarded'
import { useTwoTaps } from '../../ui/useTwoTap'
import { groupsByName } from '../friendOrder'
import { carryOut } from '../tagging/assignGroups'
import { FriendChips } from './FriendChips'
import type { FriendLists } from './friendLists'
import { GroupCard } from './GroupCard'
import { canCreateGroup, chipAction, MAX_GROUP_NAME, toggleId } from './groupLists'
import { MakeInternalDialog } from './MakeInternalDialog'
import { SharedGroupCard } from './SharedGroupCard'
import { useFriendLists } from './useFriendLists'

export function FriendGroupsSettings() {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const { userId } = useRequiredSession()
  const { lists, loaded, error, load } = useFriendLists()
  const groups = loaded?.groups ?? []
  const { asked, press } = useTwoTaps<Id>({ lapses: false })
  const [notice, setNotice] = useState<string | null>(null)
  const [sharing, setSharing] = useState<FriendGroup | null>(null)

  const toggle = (group: FriendGroup, friendId: Id) => {
    const action = chipAction(group, friendId)
    if (action === 'blocked_min') showError(t('friendGroups.minMembers'))
    else if (action === 'blocked_shared') showError(t('friendGroups.cannotRemoveShared'))
    else void lists.setMember(group.id, friendId, action === 'add')
  }
  const share = useGuarded(async (group: FriendGroup) => {
    try {
      const changed = await friendsApi.shareGroup(group.id)
      lists.learn(({ groups }) => ({
        groups: groups.map(one => (one.id === group.id ? { ...one, ...changed } : one)),
      }))
    } catch (failure) {
      showError(errorMessage(t, failure))
      lists.askAgain()
    }
    setSharing(now => (now === group ? null : now)) // another one may be asked about by then
  })
  const adopt = useGuarded(async ({ id, name }: SharedFriendGroup) => {
    try {
      const { not_friends: count } = await friendsApi.adoptGroup(id)
      setNotice(
        count > 0 ? t('friendGroups.adoptedSome', { name, count }) : t('friendGroups.adopted', { name }),
      )
      await load()
    } catch (failure) {
      showError(errorMessage(t, failure))
      lists.askAgain()
    }
  })
  const invite = async (groupId: Id, friendId: Id) => {
    try {
      await carryOut({ create: [], add: [groupId], remove: [] }, friendId)
      showPopup({ message: t('friendGroups.invited'), tone: 'success' })
      await load()
    } catch (failure) {
      showError(errorMessage(t, failure))
      lists.askAgain()
    }
  }
  const leave = async ({ id, name }: SharedFriendGroup) => {
    const hasLeft = await lists.takeOut(id, () => friendsApi.removeGroupMember(id, userId))
    if (hasLeft) showPopup({ message: t('friendGroups.left', { name }), tone: 'success' })
  }

  return (
    <Screen scroll subtitle={t('friendGroups.hint')}>
      <NewGroup friends={loaded?.friends ?? []} lists={lists} />
      {loaded ? (
        <>
          {notice ? (
            <Text role="status" style={styles.notice}>
              {notice}
            </Text>
          ) : null}
          {loaded.friends.length === 0 ? (
            <InlineIconText style={styles.hint} text={t('friendGroups.noFriends')} />
          ) : null}
          {groups.length === 0 ? <EmptyState icon="people-outline" text={t('friendGroups.empty')} /> : null}
          {groups.map(group => (
            <GroupCard
              key={group.id}
              group={group}
              friends={loaded.friends}
              armed={asked === group.id}
              onToggle={friendId => toggle(group, friendId)}
              onDelete={() =>
                press(group.id, () => void lists.takeOut(group.id, () => friendsApi.deleteGroup(group.id)))
              }
              onMakeInternal={() => setSharing(group)}
            />
          ))}
          {loaded.shared.length > 0 ? (
            <Text role="heading" style={styles.heading}>
              {t('friendGroups.sharedWithMe')}
            </Text>
          ) : null}
          {loaded.shared.map(group => (
            <SharedGroupCard
              key={group.id}
              group={group}
              userId={userId}
              friends={loaded.friends}
              armed={asked === group.id}
              busy={adopt.busy}
              onAdopt={() => void adopt.run(group)}
              onInvite={friendId => void invite(group.id, friendId)}
              onLeave={() => press(group.id, () => void leave(group))}
            />
          ))}
        </>
      ) : (
        <NotLoaded error={error} load={load} />
      )}
      <MakeInternalDialog
        group={sharing}
        busy={share.busy}
        onConfirm={() => sharing && void share.run(sharing)}
        onClose={() => setSharing(null)}
      />
    </Screen>
  )
}

function NewGroup({ friends, lists }: { friends: readonly Friend[]; lists: FriendLists }) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const asksForName = useLocalSearchParams<{ new?: string }>().new === '1'
  const field = useRef<ComponentRef<typeof TextInput>>(null)
  const [name, setName] = useState('')
  const [members, setMembers] = useState<readonly Id[]>([])
  useEffect(() => {
    if (asksForName) field.current?.focus()
  }, [asksForName])

  const create = useGuarded(async () => {
    if (!canCreateGroup(name, members)) {
      showError(t('friendGroups.minMembers'))
      return
    }
    try {
      const group = await friendsApi.createGroup(name.trim(), [...members])
      lists.learn(({ groups }) => {
        const others = groups.filter(({ id }) => id !== group.id)
        return { groups: groupsByName([...others, group], currentLanguage()) }
      })
      setName('')
      setMembers([])
    } catch (failure) {
      showError(errorMessage(t, failure)) // the name and the ticks stay
      lists.askAgain()
    }
  })
  return (
    <SentForm value={create.busy}>
      <View style={styles.form}>
        <FieldLabel aria-hidden>{t('friendGroups.newLabel')}</FieldLabel>
        <View style={styles.newGroup}>
          <Input
            ref={field}
            aria-label={t('friendGroups.newLabel')}
            placeholder={t('friendGroups.newPlaceholder')}
            value={name}
            onChangeText={text => setName(filterText(text, MAX_GROUP_NAME))}
            style={styles.name}
          />
          <View style={styles.add}>
            <Button
              label={t('friendGroups.add')}
              disabled={!name.trim()}
              busy={create.busy}
              onPress={() => void create.run()}
            />
          </View>
        </View>
        {name.trim() && friends.length > 0 ? (
          <>
            <Text style={styles.hint}>{t('friendGroups.pickMembers')}</Text>
            <FriendChips
              friends={friends}
              picked={members}
              onPress={id => setMembers(now => toggleId(now, id))}
            />
          </>
        ) : null}
      </View>
    </SentForm>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    add: { flexGrow: 1 }, // fills a line of its own, where the letters are large
    form: { gap: spacing.sm },
    heading: { color: palette.text, fontSize: 18, fontWeight: '700', marginTop: spacing.md },
    hint: { color: palette.muted, fontSize: 15 },
    name: { flexBasis: 200, flexGrow: 99, flexShrink: 1, minWidth: 0 },
    newGroup: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.sm },
    notice: { color: palette.success, fontSize: 15, fontWeight: '600' },
  })
