import { Stack } from 'expo-router'
import { useCallback, useEffect, useMemo, useRef } from 'react'
import type { ColorValue } from 'react-native'
import { useTranslation } from '../../i18n/i18n'
import { errorMessage } from '../../services/errorMessage'
import { useRealtime } from '../../shell/realtime/realtime'
import { useGoBack } from '../../ui/useGoBack'
import { useGuarded } from '../../ui/useGuarded'
import { useTwoTap } from '../../ui/useTwoTap'
import { useChat } from '../session/useChat'
import { ChatActions } from './ChatActions'
import { ChatTitle } from './ChatTitle'
import type { HeaderFacts } from './headerFacts'
import type { RoomOptions } from './useRoomOptions'

interface Given {
  tintColor?: ColorValue
}

/** Names the chat in the bar above it, with what can be set there. Draws nothing in the screen itself. */
export function ChatHeader({ options }: { options: RoomOptions }) {
  const { t } = useTranslation()
  const { session, roomId, room, title, people, isGroup, isDirect, isOwner, closed } = useChat()
  const realtime = useRealtime()
  const goBack = useGoBack()
  const leaving = useGuarded(async () => {
    session.setError(null)
    try {
      await realtime.leave(roomId)
      goBack()
    } catch (error) {
      session.setError(errorMessage(t, error))
    }
  })

  const leave = useTwoTap(leaving.run, { lapses: false })
  const pressLeave = useRef(leave.press)
  useEffect(() => {
    pressLeave.current = leave.press
  })
  const onLeave = useCallback(() => pressLeave.current(), [])

  const isActivity = !isDirect && (room !== null || people.length > 0) // known by the room, or by its request
  // the navigator draws itself anew whenever it is given another header, and the chat changes with each message
  const text = JSON.stringify({
    roomId,
    title,
    people: people.map(({ id, display_name, avatar_url }) => ({ id, display_name, avatar_url })),
    activityType: room?.activity_type ?? null,
    isLoaded: room !== null,
    isGroup,
    isDirect,
    isActivity,
    mayLeave: isActivity && !isOwner,
    isMuted: options.mute.muted,
    isClosed: closed,
    leaving: leaving.busy ? 'running' : leave.asked ? 'asked' : null,
  } satisfies HeaderFacts)
  const { show, enlarge, openRetention } = options
  const screen = useMemo(() => {
    const facts: HeaderFacts = JSON.parse(text)
    return {
      title: facts.title,
      headerTitle: ({ tintColor }: Given) => (
        <ChatTitle facts={facts} tint={tintColor} onMembers={() => show('members')} onEnlarge={enlarge} />
      ),
      headerRight: facts.isClosed
        ? undefined
        : ({ tintColor }: Given) => (
            <ChatActions
              facts={facts}
              tint={tintColor}
              onOpen={show}
              onRetention={openRetention}
              onLeave={onLeave}
            />
          ),
    }
  }, [text, show, enlarge, openRetention, onLeave])
  return <Stack.Screen options={screen} />
}
