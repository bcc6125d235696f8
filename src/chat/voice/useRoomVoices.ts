import { useEffect } from 'react'
import { useChat } from '../session/useChat'
import { keepVoices } from './playback'

/** For the screen of a chat: its voice messages play for as long as it is there. */
export function useRoomVoices(): void {
  const { roomId, rows } = useChat()
  useEffect(() => keepVoices(roomId, rows), [roomId, rows])
  useEffect(() => () => keepVoices(roomId, []), [roomId])
}
