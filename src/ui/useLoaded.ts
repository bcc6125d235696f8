import { useFocusEffect } from 'expo-router'
import { useCallback, useState } from 'react'
import { useTranslation } from '../i18n/i18n'
import { errorMessage } from '../services/errorMessage'
import { showError } from './popups'
import { useRuns } from './useRuns'

/**
 * What a call answers, asked anew each time the screen is opened or returned to. A failure is told, and leaves the
 * last answer in place. `call` must stay the same function.
 */
export function useLoaded<Reply>(call: () => Promise<Reply>) {
  const { t } = useTranslation()
  const [reply, setReply] = useState<Reply | null>(null)
  const [failed, setFailed] = useState(false)
  const begin = useRuns()

  const load = useCallback(async () => {
    const isNewest = begin()
    try {
      const latest = await call()
      if (!isNewest()) return
      setReply(latest)
      setFailed(false)
    } catch (error) {
      if (!isNewest()) return
      setFailed(true)
      showError(errorMessage(t, error))
    }
  }, [begin, call, t])
  useFocusEffect(
    useCallback(() => {
      void load()
    }, [load]),
  )
  return { reply, setReply, failed, load }
}
