import { createContext, type ReactNode, useContext, useEffect, useMemo } from 'react'
import type { SessionState, SignedIn } from './sessionState'
import type { Session } from './storedSession'

export type { Session }

export interface SessionContext
  extends SignedIn,
    Pick<
      SessionState,
      'completeSignIn' | 'activatePending' | 'signOut' | 'signOutEverywhere' | 'deleteAccount'
    > {}

const Context = createContext<SessionContext | null>(null)

export function SessionProvider({ session, children }: { session: SessionState; children: ReactNode }) {
  const signedIn = session.use()
  useEffect(() => session.start(), [session])

  const value = useMemo(() => {
    const { completeSignIn, activatePending, signOut, signOutEverywhere, deleteAccount } = session
    return { ...signedIn, completeSignIn, activatePending, signOut, signOutEverywhere, deleteAccount }
  }, [session, signedIn])
  return <Context.Provider value={value}>{children}</Context.Provider>
}

export function useSession(): SessionContext {
  const value = useContext(Context)
  if (!value) throw new Error('useSession must be used within SessionProvider')
  return value
}

export function useRequiredSession(): Session {
  const { session } = useSession()
  if (!session) throw new Error('useRequiredSession used outside the signed-in stack')
  return session
}
