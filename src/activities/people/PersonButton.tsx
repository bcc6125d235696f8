import { type ReactNode, useState } from 'react'
import { Pressable, type StyleProp, type ViewStyle } from 'react-native'
import { useRequiredSession } from '../../account/session'
import { useTranslation } from '../../i18n/i18n'
import type { Participant } from '../../services/records/activities'
import type { Id, Person } from '../../services/records/common'
import { useRealtime } from '../../shell/realtime/realtime'
import { Avatar } from '../../ui/Avatar'
import { FriendBadge } from '../../ui/FriendBadge'
import { tapFeedback } from '../../ui/feedback'
import { ParticipantCardModal } from './ParticipantCardModal'

export interface PersonButtonProps {
  person: Participant
  /** Its host can take the others out of it. */
  activity: { id: Id; owner: Person }
  avatarSize: number
  style: StyleProp<ViewStyle>
  /** Draws the name, which is "You" for the user. */
  children(name: string): ReactNode
}

/** Somebody who takes part in an activity; a press opens their card. */
export function PersonButton({ person, activity, avatarSize, style, children }: PersonButtonProps) {
  const { t } = useTranslation()
  const { userId } = useRequiredSession()
  const { removeMember } = useRealtime()
  const [isOpen, setOpen] = useState(false)
  const isMe = person.id === userId
  const isMine = activity.owner.id === userId
  const name = person.display_name || t('nearby.anonymous')
  return (
    <>
      <Pressable
        role="button"
        aria-label={t('participantCard.open', { name })}
        onPress={() => {
          tapFeedback()
          setOpen(true)
        }}
        style={({ pressed }) => [style, pressed && { opacity: 0.6 }]}
      >
        <Avatar uri={person.avatar_url} name={person.display_name} size={avatarSize} />
        {children(isMe ? t('nearby.you') : name)}
        <FriendBadge isFriend={isMe ? null : person.is_friend} />
      </Pressable>
      <ParticipantCardModal
        person={isOpen ? person : null}
        isMe={isMe}
        onRemove={isMine ? () => removeMember(activity.id, person.id) : undefined}
        onClose={() => setOpen(false)}
      />
    </>
  )
}
