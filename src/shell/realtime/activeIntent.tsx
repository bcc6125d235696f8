import { createContext, type ReactNode, useContext, useEffect, useMemo, useState } from 'react'
import type { Id } from '../../services/records/common'
import { type ActiveIntent, createOwnActivity, type OwnActivity } from './ownActivity'
import { useRealtime } from './realtime'

export interface ActiveIntentContext extends Pick<OwnActivity, 'setFromCreated' | 'refresh' | 'cancel'> {
  /** The last activity that the user opened, until it is over. */
  activeIntent: ActiveIntent | null
}

const Context = createContext<ActiveIntentContext | null>(null)

/** The user's own activity. Another user needs another provider. */
export function ActiveIntentProvider({ userId, children }: { userId: Id; children: ReactNode }) {
  const [own] = useState(() => createOwnActivity(userId))
  const activeIntent = own.use()
  const cancelledId = useRealtime().autoCancelled?.intent_id

  useEffect(() => own.start(), [own])

  useEffect(() => {
    if (!cancelledId) return
    const timer = setTimeout(() => own.refresh().catch(() => undefined), 0)
    return () => clearTimeout(timer)
  }, [own, cancelledId])

  const value = useMemo(() => {
    const { setFromCreated, refresh, cancel } = own
    return { activeIntent, setFromCreated, refresh, cancel }
  }, [own, activeIntent])
  return <Context.Provider value={value}>{children}</Context.Provider>
}

export function useActiveIntent(): ActiveIntentContext {
  const value = useContext(Context)
  if (!value) throw new Error('useActiveIntent must be used within ActiveIntentProvider')
  return value
}
