import { useCallback, useState } from 'react'
import { useTranslation } from '../../i18n/i18n'
import { chatApi, type MuteDuration } from '../../services/api'
import { errorMessage } from '../../services/errorMessage'
import type { ChatMuteState } from '../../services/records/chat'
import { showError } from '../../ui/popups'
import { useFresh } from '../../ui/useFresh'
import { useGuarded } from '../../ui/useGuarded'
import { useRuns } from '../../ui/useRuns'
import { useChat } from '../session/useChat'

export interface Mute extends ChatMuteState {
  busy: boolean
  pick(duration: MuteDuration): void
}

/** Whether this chat may notify the user. `done` is called once a choice holds. */
export function useMute(done: () => void): Mute {
  const { t } = useTranslation()
  const { roomId, now } = useChat()
  const [state, setState] = useState<ChatMuteState>({ muted: false, until: null })
  const begin = useRuns()
  const beginPick = useRuns()
  useFresh(
    useCallback(() => {
      const isNewest = begin()
      chatApi.mute(roomId).then(
        reply => {
          if (isNewest()) setState(reply)
        },
        () => undefined,
      )
    }, [begin, roomId]),
  )

  const { busy, run } = useGuarded(async (duration: MuteDuration) => {
    const isHere = beginPick()
    try {
      const reply = await chatApi.setMute(roomId, duration)
      if (!isHere()) return
      begin() // a state that was asked for before is out of date
      setState(reply)
      done()
    } catch (error) {
      if (isHere()) showError(errorMessage(t, error))
    }
  })
  const isOver = !!state.until && Date.parse(state.until) <= now
  return { ...(isOver ? { muted: false, until: null } : state), busy, pick: duration => void run(duration) }
}
