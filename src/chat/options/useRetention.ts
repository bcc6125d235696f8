import { useCallback, useState } from 'react'
import { useTranslation } from '../../i18n/i18n'
import { chatApi } from '../../services/api'
import { errorMessage } from '../../services/errorMessage'
import type { Retention } from '../../services/records/chat'
import { sessionGuard } from '../../services/sessionGuard'
import { showError } from '../../ui/popups'
import { useGuarded } from '../../ui/useGuarded'
import { useRuns } from '../../ui/useRuns'
import { sendAfter } from '../session/sending'
import { useChat } from '../session/useChat'

export interface RetentionChoice {
  mayChange: boolean
  busy: boolean
  /** Asks the server what holds, and who may change it. Stays the same function. */
  load(): void
  pick(retention: Retention): void
}

/** How long the messages of this chat are kept. `done` is called once a choice holds. */
export function useRetention(done: () => void): RetentionChoice {
  const { t } = useTranslation()
  const { session, roomId, isGroup, isOwner } = useChat()
  const [told, setTold] = useState<boolean | null>(null)
  const begin = useRuns()

  const { busy, run } = useGuarded(async (retention: Retention) => {
    const isNewest = begin()
    const isMine = sessionGuard()
    try {
      const call = chatApi.updateSettings(roomId, retention)
      sendAfter(roomId, call)
      const { message_retention } = await call
      session.changeRoom({ message_retention })
      if (isNewest()) done()
    } catch (error) {
      if (isMine()) showError(errorMessage(t, error)) // also to whoever has left the chat
    }
  })
  const load = useCallback(() => {
    const isNewest = begin()
    setTold(null)
    chatApi.settings(roomId).then(
      ({ can_change, message_retention }) => {
        if (!isNewest()) return
        setTold(can_change)
        session.changeRoom({ message_retention })
      },
      () => undefined, // the first guess stays
    )
  }, [begin, roomId, session])
  return {
    mayChange: told ?? (!isGroup || isOwner),
    busy,
    load,
    pick: retention => void run(retention),
  }
}
