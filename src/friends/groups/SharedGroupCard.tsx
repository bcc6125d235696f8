import { StyleSheet, View } from 'react-native'
import { useTranslation } from '../../i18n/i18n'
import type { Id } from '../../services/records/common'
import type { Friend, SharedFriendGroup } from '../../services/records/friends'
import { Button } from '../../ui/Button'
import { Card } from '../../ui/Card'
import { FriendBadge } from '../../ui/FriendBadge'
import { IconText } from '../../ui/IconText'
import { Text } from '../../ui/Text'
import { TextButton } from '../../ui/TextButton'
import { type Palette, spacing, useThemedStyles } from '../../ui/theme'
import { FriendChips } from './FriendChips'

export interface SharedGroupCardProps {
  group: SharedFriendGroup
  /** Who looks at it, as one of the group. */
  userId: Id
  friends: readonly Friend[]
  /** One more press leaves it. */
  armed: boolean
  busy: boolean
  onAdopt(): void
  onInvite(friendId: Id): void
  onLeave(): void
}

/** A group of somebody else's. */
export function SharedGroupCard({
  group,
  userId,
  friends,
  armed,
  busy,
  onAdopt,
  onInvite,
  onLeave,
}: SharedGroupCardProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const people = [group.owner, ...group.members]
  const others = friends.filter(({ id }) => !people.some(person => person.id === id))
  const nameOf = ({ display_name }: { display_name?: string | null }) => display_name || t('nearby.anonymous')
  return (
    <Card>
      <IconText icon="people-outline" numberOfLines={1} style={styles.name}>
        {group.name}
      </IconText>
      <Text style={styles.hint}>{t('friendGroups.sharedBy', { name: nameOf(group.owner) })}</Text>
      <View style={styles.chips}>
        {people.map(person => (
          <View key={person.id} style={styles.person}>
            <Text style={styles.personName}>{nameOf(person)}</Text>
            <FriendBadge isFriend={person.id === userId ? null : person.is_friend} />
          </View>
        ))}
      </View>
      {group.adopted ? (
        <IconText icon="checkmark-circle-outline" style={styles.hint}>
          {t('friendGroups.alreadyAdopted')}
        </IconText>
      ) : (
        <Button label={t('friendGroups.adopt')} disabled={busy} onPress={onAdopt} />
      )}
      {others.length > 0 ? (
        <>
          <Text style={styles.hint}>{t('friendGroups.inviteFriends')}</Text>
          <FriendChips friends={others} picked={[]} sign="+ " onPress={onInvite} />
        </>
      ) : null}
      <TextButton
        asks={armed}
        label={t(armed ? 'friendGroups.leaveConfirm' : 'friendGroups.leave')}
        onPress={onLeave}
      />
    </Card>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    chips: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.sm },
    hint: { color: palette.muted, fontSize: 14 },
    name: { color: palette.text, fontSize: 16, fontWeight: '600' },
    person: {
      alignItems: 'center',
      borderColor: palette.border,
      borderRadius: 16,
      borderWidth: 1,
      flexDirection: 'row',
      gap: spacing.xs,
      maxWidth: '100%',
      paddingHorizontal: spacing.sm,
      paddingVertical: spacing.xs,
    },
    personName: { color: palette.text, flexShrink: 1, fontSize: 14 },
  })
