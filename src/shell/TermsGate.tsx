import { useCallback, useEffect, useState } from 'react'
import { TermsModal } from '../account/TermsModal'
import { useTranslation } from '../i18n/i18n'
import { legalApi } from '../services/api'
import { errorMessage } from '../services/errorMessage'
import type { LegalStatus } from '../services/records/account'
import { isTermsUpdate, onTermsRequired, type TermsAnswers, termsPromptNeeded } from '../services/signals'
import { useGuarded } from '../ui/useGuarded'
import { useRuns } from '../ui/useRuns'
import { announceUpcomingTerms } from './upcomingTerms'

/** Holds the user at the terms until those in force are accepted. */
export function TermsGate() {
  const { t } = useTranslation()
  const begin = useRuns()
  const [status, setStatus] = useState<LegalStatus | null>(null)
  const [error, setError] = useState<string | null>(null)

  const load = useCallback(async () => {
    const isNewest = begin()
    const reply = await legalApi.status().catch(() => null) // the next refused call asks again
    if (!reply || !isNewest()) return
    setStatus(reply)
    if (reply.accepted) void announceUpcomingTerms(reply)
  }, [begin])
  useEffect(() => {
    const timer = setTimeout(load, 0)
    const stop = onTermsRequired(() => void load())
    return () => {
      clearTimeout(timer)
      stop()
    }
  }, [load])

  const accept = useGuarded(async (answers: TermsAnswers) => {
    setError(null)
    try {
      const reply = await legalApi.accept(answers)
      begin() // a status that is on its way doesn't know of this yet
      setStatus(reply)
    } catch (failure) {
      setError(errorMessage(t, failure))
    }
  })
  if (!termsPromptNeeded(status)) return null
  return (
    <TermsModal
      visible
      updated={isTermsUpdate(status)}
      busy={accept.busy}
      error={error}
      onAccept={accept.run}
    />
  )
}
