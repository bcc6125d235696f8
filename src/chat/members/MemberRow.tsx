import { useState } from 'react'
import { ActivityIndicator, Pressable, StyleSheet, View } from 'react-native'
import { RemovalQuestion } from '../../activities/people/RemovalQuestion'
import { rememberPicks } from '../../friends/tagging/pendingPicks'
import { useTranslation } from '../../i18n/i18n'
import { friendsApi } from '../../services/api'
import { errorMessage } from '../../services/errorMessage'
import type { ChatMember } from '../../services/records/chat'
import type { FriendshipState } from '../../services/records/common'
import { Avatar } from '../../ui/Avatar'
import { tapFeedback } from '../../ui/feedback'
import { Glyph } from '../../ui/Glyph'
import { IconText } from '../../ui/IconText'
import { inAppDirection } from '../../ui/isolated'
import { showError } from '../../ui/popups'
import { Text } from '../../ui/Text'
import { TextButton } from '../../ui/TextButton'
import { type Palette, spacing, usePalette, useThemedStyles } from '../../ui/theme'
import { useGuarded } from '../../ui/useGuarded'

export interface MemberRowProps {
  member: ChatMember
  isMe: boolean
  friendship: FriendshipState
  onFriendship(state: FriendshipState): void
  isOpening: boolean
  onOpenChat(): void
  /** Absent for whoever can't be removed. */
  onRemove?(member: ChatMember): Promise<void>
  onReportBlock(defaultBlock: boolean): void
}

export function MemberRow({
  member,
  isMe,
  friendship,
  onFriendship,
  isOpening,
  onOpenChat,
  onRemove,
  onReportBlock,
}: MemberRowProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const palette = usePalette()
  const [isRemoving, setIsRemoving] = useState(false)
  const name = member.display_name || t('nearby.anonymous')
  const face = <Avatar uri={member.avatar_url} name={member.display_name} size={40} />
  return (
    <View style={styles.row}>
      <View style={styles.line}>
        {friendship === 'friends' && !isMe ? (
          <Pressable
            role="button"
            aria-label={t('dm.openWith', { name })}
            disabled={isOpening}
            hitSlop={4}
            onPress={() => {
              tapFeedback()
              onOpenChat()
            }}
          >
            {isOpening ? <ActivityIndicator color={palette.primary} style={styles.opening} /> : face}
          </Pressable>
        ) : (
          face
        )}
        <View style={styles.texts}>
          <Text style={styles.name}>{isMe ? inAppDirection(`${name} ${t('group.you')}`) : name}</Text>
          {member.role === 'owner' ? <Text style={styles.owner}>{t('group.owner')}</Text> : null}
        </View>
        {onRemove && !isMe && !isRemoving ? (
          <TextButton
            asks={false}
            label={t('group.remove')}
            accessibilityLabel={`${t('group.remove')}: ${name}`}
            onPress={() => setIsRemoving(true)}
          />
        ) : null}
      </View>
      {onRemove && isRemoving ? (
        <RemovalQuestion name={name} remove={() => onRemove(member)} onCancel={() => setIsRemoving(false)} />
      ) : null}
      {isMe ? null : friendship === 'blocked_by_me' ? (
        <IconText icon="ban-outline" style={styles.owner}>
          {t('signal.blocked')}
        </IconText>
      ) : (
        <View style={styles.answers}>
          <FriendButton member={member} name={name} state={friendship} onChange={onFriendship} />
          <TextButton
            asks={false}
            label={t('member.block')}
            accessibilityLabel={`${t('member.block')}: ${name}`}
            onPress={() => onReportBlock(true)}
          />
          <TextButton
            asks={false}
            label={t('report.reportLink')}
            accessibilityLabel={`${t('report.reportLink')}: ${name}`}
            onPress={() => onReportBlock(false)}
          />
        </View>
      )}
    </View>
  )
}

const LABELS = {
  none: 'signal.add',
  incoming: 'signal.incoming',
  outgoing: 'signal.outgoing',
  friends: 'signal.friends',
} as const

interface FriendButtonProps {
  member: ChatMember
  name: string
  state: keyof typeof LABELS
  onChange(state: FriendshipState): void
}

/** Asks to be friends, agrees, or takes that back. */
function FriendButton({ member, name, state, onChange }: FriendButtonProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const palette = usePalette()
  const wants = state === 'outgoing' || state === 'friends'
  const { busy, run } = useGuarded(async () => {
    try {
      const { status } = await (wants ? friendsApi.unsignal : friendsApi.signal)(member.id)
      if (wants) rememberPicks(member.id, [])
      onChange(status)
    } catch (error) {
      showError(errorMessage(t, error))
    }
  })
  const label = t(LABELS[state])
  const color = wants ? palette.primaryText : palette.primary
  return (
    <Pressable
      role="button"
      aria-label={`${label}: ${name}`}
      aria-selected={wants}
      aria-busy={busy}
      disabled={busy}
      onPress={() => {
        tapFeedback()
        void run()
      }}
      style={({ pressed }) => [styles.friend, wants && styles.wanted, (pressed || busy) && styles.dimmed]}
    >
      <Glyph mci={state === 'friends' ? 'handshake' : 'handshake-outline'} size={18} color={color} />
      <Text style={[styles.label, { color }]}>{label}</Text>
    </Pressable>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    answers: { alignItems: 'center', flexDirection: 'row', flexWrap: 'wrap', gap: spacing.sm },
    dimmed: { opacity: 0.6 },
    friend: {
      alignItems: 'center',
      borderColor: palette.primary,
      borderRadius: 22,
      borderWidth: 1,
      flexDirection: 'row',
      flexShrink: 1,
      gap: 6,
      minHeight: 44,
      paddingHorizontal: spacing.md,
    },
    label: { flexShrink: 1, fontSize: 14, fontWeight: '600' },
    line: { alignItems: 'center', columnGap: spacing.md, flexDirection: 'row', flexWrap: 'wrap' },
    name: { color: palette.text, fontSize: 16 },
    opening: { height: 40, width: 40 },
    owner: { color: palette.muted, fontSize: 13 },
    row: { borderBottomWidth: 1, borderColor: palette.border, gap: spacing.sm, paddingVertical: spacing.md },
    texts: { alignItems: 'flex-start', flexBasis: 80, flexGrow: 1, flexShrink: 1 },
    wanted: { backgroundColor: palette.primary },
  })
