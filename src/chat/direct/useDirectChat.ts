import { router } from 'expo-router'
import { useState } from 'react'
import { t } from '../../i18n/i18n'
import { dmApi } from '../../services/api'
import { errorMessage } from '../../services/errorMessage'
import type { Id } from '../../services/records/common'
import { sessionGuard } from '../../services/sessionGuard'
import { showError } from '../../ui/popups'
import { useGuarded } from '../../ui/useGuarded'

/** Opens the chat of the user and a friend, one at a time. `draft` then stands in its field, not sent. */
export function useDirectChat(): { opening: Id | null; open(friendId: Id, draft?: string): void } {
  const [opening, setOpening] = useState<Id | null>(null)
  const { run } = useGuarded(async (friendId: Id, draft?: string) => {
    const isMine = sessionGuard()
    setOpening(friendId)
    try {
      const { room_id: id } = await dmApi.open(friendId)
      if (isMine()) router.navigate({ pathname: '/chat/[id]', params: draft ? { id, draft } : { id } })
    } catch (error) {
      if (isMine()) showError(errorMessage(t, error))
    }
    setOpening(null)
  })
  return { opening, open: (friendId, draft) => void run(friendId, draft) }
}
