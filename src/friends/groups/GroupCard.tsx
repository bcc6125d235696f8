import { StyleSheet, View } from 'react-native'
import { useTranslation } from '../../i18n/i18n'
import type { Id } from '../../services/records/common'
import type { Friend, FriendGroup } from '../../services/records/friends'
import { Card } from '../../ui/Card'
import { Chip } from '../../ui/Chip'
import { IconText } from '../../ui/IconText'
import { Text } from '../../ui/Text'
import { TextButton } from '../../ui/TextButton'
import { type Palette, spacing, useThemedStyles } from '../../ui/theme'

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
  return (
    <Card>
      <View style={styles.line}>
        <Text role="heading" numberOfLines={1} style={styles.name}>
          {`${group.name} · ${t('friendGroups.count', { count })}`}
        </Text>
        <TextButton
          label={t(armed ? 'friendGroups.deleteConfirm' : 'friendGroups.delete')}
          accessibilityLabel={`${t(armed ? 'friendGroups.deleteConfirm' : 'friendGroups.delete')} ${group.name}`}
          onPress={onDelete}
        />
      </View>
      <View style={styles.line}>
        <IconText
          icon={isShared ? 'people-outline' : 'lock-closed-outline'}
          style={styles.text}
          containerStyle={styles.fill}
        >
          {t(isShared ? 'friendGroups.internal' : 'friendGroups.private')}
        </IconText>
        {isShared ? null : <TextButton label={t('friendGroups.makeInternal')} onPress={onMakeInternal} />}
      </View>
      <Text style={styles.hint}>
        {t(isShared ? 'friendGroups.internalHint' : 'friendGroups.privateHint')}
      </Text>
      <View style={styles.chips}>
        {friends.map(({ id, display_name }) => (
          <Chip
            key={id}
            size="sm"
            label={display_name || t('nearby.anonymous')}
            selected={group.member_ids.includes(id)}
            onPress={() => onToggle(id)}
          />
        ))}
      </View>
    </Card>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    chips: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.sm },
    fill: { flex: 1 },
    hint: { color: palette.muted, fontSize: 13 },
    line: { alignItems: 'center', flexDirection: 'row', gap: spacing.sm },
    name: { color: palette.text, flex: 1, fontSize: 16, fontWeight: '600' },
    text: { color: palette.text, fontSize: 14 },
  })
