import { useEffect } from 'react'
import { useRequiredSession } from '../../account/session'
import { useRealtime } from '../../shell/realtime/realtime'
import { sendTexts } from './sending'

/** Draws nothing. For as long as somebody is signed in, each connection takes along what still waits. */
export function UnsentTexts() {
  const { userId } = useRequiredSession()
  const { socket } = useRealtime()
  useEffect(() => (socket ? sendTexts(socket, userId) : undefined), [socket, userId])
  return null
}
