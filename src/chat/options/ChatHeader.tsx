import { Stack } from 'expo-router'
import { useChat } from '../room/useChat'
import type { RoomOptions } from './useRoomOptions'

/** Names the chat in the bar above it, with what can be set there. Draws nothing in the screen itself. */
export function ChatHeader(_: { options: RoomOptions }) {
  const { title } = useChat()
  return <Stack.Screen options={{ title }} />
}
