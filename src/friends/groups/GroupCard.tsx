import { StyleSheet, View } from 'react-native'
import { useTranslation } from '../../i18n/i18n'
import type { Id } from '../../services/records/common'
import type { Friend, FriendGroup } from '../../services/records/friends'
import { Card } from '../../ui/Card'
import { IconText } from '../../ui/IconText'
import { apart, inAppDirection } from '../../ui/isolated'
import { Text } from '../../ui/Text'
import { TextButton } from '../../ui/TextButton'
import { type Palette, spacing, useThemedStyles } from '../../ui/theme'
import { FriendChips } from './FriendChips'

export interface GroupCardProps {
  group: FriendGroup
  friends: readonly Friend[]
  /** One more press deletes it. */
  armed: boolean
  onToggle(friendId: Id): void
  onDelete(): void
  onMakeInternal(): void
}

export function GroupCard({ group, friends, armed, onToggle, onDelete, onMakeInternal }: GroupCardProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const isShared = group.sharing === 'internal'
  const count = group.member_ids.length
  const deletion = t(armed ? 'friendGroups.deleteConfirm' : 'friendGroups.delete')
  return (
    <Card>
      <View style={styles.line}>
        <Text role="heading" style={styles.name}>
          {inAppDirection(`${apart(group.name)} · ${t('friendGroups.count', { count })}`)}
        </Text>
        <TextButton
          asks={armed}
          label={deletion}
          accessibilityLabel={`${deletion} ${group.name}`}
          onPress={onDelete}
        />
      </View>
      <View style={[styles.line, styles.wrapping]}>
        <IconText
          icon={isShared ? 'people-outline' : 'lock-closed-outline'}
          style={styles.text}
          containerStyle={styles.sharing}
        >
          {t(isShared ? 'friendGroups.internal' : 'friendGroups.private')}
        </IconText>
        {isShared ? null : <TextButton label={t('friendGroups.makeInternal')} onPress={onMakeInternal} />}
      </View>
      <Text style={styles.hint}>
        {t(isShared ? 'friendGroups.internalHint' : 'friendGroups.privateHint')}
      </Text>
      <FriendChips friends={friends} picked={group.member_ids} onPress={onToggle} />
    </Card>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    hint: { color: palette.muted, fontSize: 13 },
    line: { alignItems: 'center', flexDirection: 'row', gap: spacing.sm },
    name: { color: palette.text, flex: 1, fontSize: 16, fontWeight: '600' },
    sharing: { flexGrow: 1 },
    text: { color: palette.text, fontSize: 14 },
    wrapping: { flexWrap: 'wrap' },
  })
