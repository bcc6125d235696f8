import { useCallback, useState } from 'react'
import { useTranslation } from '../i18n/i18n'
import { errorMessage } from '../services/errorMessage'
import { showError } from './popups'
import { useFresh } from './useFresh'
import { useRuns } from './useRuns'

/**
 * What a call answers, asked anew each time the screen is opened or returned to, and when the app comes back. A
 * failure is told unless nobody has asked, and leaves the last answer in place; until there is one, `NotLoaded` stands
 * there with the `error`. `call` must stay the same function.
 */
export function useLoaded<Reply>(call: () => Promise<Reply>) {
  const { t } = useTranslation()
  const [reply, setReply] = useState<Reply | null>(null)
  const [error, setError] = useState<string | null>(null)
  const begin = useRuns()

  const load = useCallback(
    async (quietly = false) => {
      const isNewest = begin()
      try {
        const latest = await call()
        if (!isNewest()) return
        setReply(latest)
        setError(null)
      } catch (failure) {
        if (!isNewest()) return
        const message = errorMessage(t, failure)
        setError(message)
        if (!quietly) showError(message)
      }
    },
    [begin, call, t],
  )
  useFresh(useCallback(quietly => void load(quietly), [load]))
  return { reply, setReply, error, load }
}
