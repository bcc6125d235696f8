import { router, useNavigation } from 'expo-router'
import { useState } from 'react'
import { t } from '../../i18n/i18n'
import { dmApi } from '../../services/api'
import { errorMessage } from '../../services/errorMessage'
import type { Id } from '../../services/records/common'
import { sessionGuard } from '../../services/sessionGuard'
import { showError } from '../../ui/popups'
import { useGuarded } from '../../ui/useGuarded'

/**
 * Opens the chat of the user and a friend, one at a time. `draft` then stands in its field, not sent. Whoever has gone
 * on to another screen meanwhile stays there.
 */
export function useDirectChat(): { opening: Id | null; open(friendId: Id, draft?: string): void } {
  const [opening, setOpening] = useState<Id | null>(null)
  const navigation = useNavigation()
  const { run } = useGuarded(async (friendId: Id, draft?: string) => {
    const isMine = sessionGuard()
    const isAwaited = () => isMine() && navigation.isFocused()
    setOpening(friendId)
    try {
      const { room_id: id } = await dmApi.open(friendId)
      if (isAwaited()) router.navigate({ pathname: '/chat/[id]', params: draft ? { id, draft } : { id } })
    } catch (error) {
      if (isAwaited()) showError(errorMessage(t, error))
    }
    setOpening(null)
  })
  return { opening, open: (friendId, draft) => void run(friendId, draft) }
}
