import { View } from 'react-native'
import { ReportBlockModal } from '../../account/safety/ReportBlockModal'
import type { ReportSource } from '../../account/safety/reportBlock'
import { useTranslation } from '../../i18n/i18n'
import type { ChatMember } from '../../services/records/chat'
import type { Id } from '../../services/records/common'
import { Button } from '../../ui/Button'
import { BottomSheet } from '../../ui/Sheet'
import { useRowsMoved } from '../../ui/useRowsMoved'
import { useUntilLeft } from '../../ui/useUntilLeft'
import { useDirectChat } from '../direct/useDirectChat'
import { MemberRow } from './MemberRow'
import { useFriendships } from './useFriendships'

export interface GroupMembersSheetProps {
  visible: boolean
  onClose(): void
  /** The user included, in the order of the room. */
  members: readonly ChatMember[]
  myUserId: Id
  /** Only for the organizer. */
  onRemove?(member: ChatMember): Promise<void>
  onBlocked?(member: ChatMember): void
  roomId: Id
  reportSource?: ReportSource
}

export function GroupMembersSheet({
  visible,
  onClose,
  members,
  myUserId,
  onRemove,
  onBlocked,
  roomId,
  reportSource = 'group_chat',
}: GroupMembersSheetProps) {
  const { t } = useTranslation()
  const others = members.filter(({ id }) => id !== myUserId).map(({ id }) => id)
  const { stateOf, change } = useFriendships(others, visible)
  const untouchable = useRowsMoved(others.map(id => `${id} ${stateOf(id)}`)) // each has buttons of another length
  const chat = useDirectChat()
  const [accused, setAccused] = useUntilLeft<{ member: ChatMember; defaultBlock: boolean } | null>(null)
  return (
    <>
      <BottomSheet
        visible={visible}
        title={`${t('group.membersTitle')} · ${members.length}`}
        closeLabel={t('group.close')}
        onClose={onClose}
        footer={<Button variant="secondary" label={t('group.close')} onPress={onClose} />}
      >
        {/* else the phone takes all of it off the screen for that moment */}
        <View collapsable={false} style={untouchable}>
          {members.map(member => (
            <MemberRow
              key={member.id}
              member={member}
              isMe={member.id === myUserId}
              friendship={stateOf(member.id)}
              onFriendship={state => change(member.id, state)}
              isOpening={chat.opening === member.id}
              onOpenChat={() => chat.open(member.id)}
              onRemove={member.role === 'member' ? onRemove : undefined}
              onReportBlock={defaultBlock => setAccused({ member, defaultBlock })}
            />
          ))}
        </View>
      </BottomSheet>
      <ReportBlockModal
        person={accused?.member ?? null}
        defaultBlock={accused?.defaultBlock ?? false}
        source={reportSource}
        roomId={roomId}
        onClose={() => setAccused(null)}
        onDone={({ blocked }) => {
          setAccused(null)
          if (!accused || !blocked) return
          change(accused.member.id, 'blocked_by_me')
          onBlocked?.(accused.member)
        }}
      />
    </>
  )
}
