import { useEffect, useState } from 'react'
import { ReportBlockModal } from '../../account/safety/ReportBlockModal'
import type { Person } from '../../services/records/common'
import { useRealtime } from '../../shell/realtime/realtime'
import { useGoBack } from '../../ui/useGoBack'
import { useUntilLeft } from '../../ui/useUntilLeft'
import { ChatDeleteDialog } from '../ChatDeleteDialog'
import { AvatarLightbox } from '../media/AvatarLightbox'
import { GroupMembersSheet } from '../members/GroupMembersSheet'
import { DEFAULT_RETENTION } from '../session/expiry'
import { useChat } from '../session/useChat'
import { ChatContextMenu } from './ChatContextMenu'
import { MuteSheet } from './MuteSheet'
import { RetentionSheet } from './RetentionSheet'
import type { RoomOptions } from './useRoomOptions'

/** The windows behind the header. */
export function RoomSheets({ options }: { options: RoomOptions }) {
  const { session, roomId, userId, room, people, isGroup, isDirect, isOwner } = useChat()
  const { removeMember } = useRealtime()
  const goBack = useGoBack()
  const [accused, setAccused] = useUntilLeft<{ person: Person; defaultBlock: boolean } | null>(null)
  const [lastRoom, setLastRoom] = useState(room)
  if (room && room !== lastRoom) setLastRoom(room) // a block may end the chat, and what it says is yet to be read
  const { open, close, mute, retention } = options
  const [person] = people
  useEffect(() => {
    if (!room) close() // the chat is over, and should it come back, no window comes with it
  }, [room, close])
  const end = () => {
    session.empty()
    session.close()
  }
  return (
    <>
      <ChatDeleteDialog
        roomId={open === 'delete' ? roomId : null}
        canDeleteForEveryone={!isGroup || isOwner}
        onClose={close}
        onDeleted={() => {
          session.empty()
          goBack()
        }}
      />
      {lastRoom ? (
        <GroupMembersSheet
          visible={open === 'members'}
          onClose={close}
          members={lastRoom.members}
          myUserId={userId}
          roomId={roomId}
          reportSource={isGroup ? 'group_chat' : 'direct_chat'}
          onRemove={isOwner && !isDirect ? member => removeMember(roomId, member.id) : undefined}
          onBlocked={() => {
            if (isGroup) return
            close()
            end()
          }}
        />
      ) : null}
      {person ? (
        <ChatContextMenu
          visible={open === 'menu'}
          person={person}
          onClose={close}
          onChatClosed={() => {
            end()
            goBack()
          }}
          onOpenRetention={options.openRetention}
          onOpenReportBlock={defaultBlock => setAccused({ person, defaultBlock })}
        />
      ) : null}
      <ReportBlockModal
        person={accused?.person ?? null}
        defaultBlock={accused?.defaultBlock ?? false}
        source="direct_chat"
        roomId={roomId}
        onClose={() => setAccused(null)}
        onDone={({ blocked }) => {
          setAccused(null)
          if (!blocked) return
          end()
          goBack()
        }}
      />
      <AvatarLightbox person={options.enlarged} onClose={() => options.enlarge(null)} />
      <MuteSheet visible={open === 'mute'} mute={mute} onClose={close} />
      <RetentionSheet
        visible={open === 'retention'}
        value={room?.message_retention ?? DEFAULT_RETENTION}
        canChange={retention.mayChange}
        busy={retention.busy}
        onPick={retention.pick}
        onClose={close}
      />
    </>
  )
}
