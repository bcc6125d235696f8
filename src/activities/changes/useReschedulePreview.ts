import { useEffect, useState } from 'react'
import { useTranslation } from '../../i18n/i18n'
import { activitiesApi } from '../../services/api'
import { errorMessage } from '../../services/errorMessage'
import type { Id } from '../../services/records/common'
import type { ReschedulePreview, SuggestionBody } from '../../services/records/myActivities'
import { onComeback } from '../../ui/comeback'
import { showError } from '../../ui/popups'

const QUIET_MS = 400

/** Whom a new time would hit, asked once the choice has come to rest, and again when the app comes back. */
export function useReschedulePreview(
  activityId: Id,
  { scheduled_at, ttl_minutes }: SuggestionBody,
): { isChecking: boolean; preview: ReschedulePreview | null } {
  const { t } = useTranslation()
  const [answer, setAnswer] = useState<{ key: string; preview: ReschedulePreview | null } | null>(null)
  const key = ttl_minutes === undefined ? null : `${scheduled_at} ${ttl_minutes}`
  const isAnswered = answer?.key === key

  // biome-ignore lint/correctness/useExhaustiveDependencies: `key` stands for the change
  useEffect(() => {
    if (key === null || scheduled_at === undefined || ttl_minutes === undefined) return
    let isCurrent = true
    const ask = async (quietly = false) => {
      const preview = await activitiesApi
        .previewReschedule(activityId, { scheduled_at, ttl_minutes })
        .catch(error => {
          if (isCurrent && !quietly) showError(errorMessage(t, error))
          return null
        })
      if (isCurrent && (preview || !quietly)) setAnswer({ key, preview })
    }
    const timer = setTimeout(ask, QUIET_MS)
    const stop = onComeback(() => void ask(true))
    return () => {
      isCurrent = false
      clearTimeout(timer)
      stop()
    }
  }, [activityId, key, t])

  return { isChecking: key !== null && !isAnswered, preview: isAnswered ? (answer?.preview ?? null) : null }
}
