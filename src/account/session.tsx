import { createContext, type ReactNode, useContext, useEffect, useMemo, useState } from 'react'
import { getSecureItem } from '../platform/secureStorage'
import type { SignInReply } from '../services/records/account'

export interface Session {
  userId: string
  email: string
  token: string
  /** Epoch milliseconds. */
  expiresAt: number
  refreshToken: string | null
}
export type PendingSignUp = Session

export interface SessionContext {
  session: Session | null
  pending: PendingSignUp | null
  isLoaded: boolean
  completeSignIn(reply: SignInReply): Promise<void>
  suggestedName: string | null
  suggestedLastName: string | null
  suggestedPicture: string | null
  activatePending(): Promise<void>
  signOut(): Promise<void>
  signOutEverywhere(): Promise<void>
  deleteAccount(): Promise<void>
}

const Context = createContext<SessionContext | null>(null)

async function nothing(): Promise<void> {}

export function SessionProvider({ children }: { children: ReactNode }) {
  const [session, setSession] = useState<Session | null>(null)
  const [isLoaded, setIsLoaded] = useState(false)
  useEffect(() => {
    getSecureItem('mevra.auth.session')
      .then(text => setSession(text ? JSON.parse(text) : null))
      .catch(() => undefined) // unreadable: starts signed out
      .finally(() => setIsLoaded(true))
  }, [])

  const value = useMemo<SessionContext>(
    () => ({
      session,
      pending: null,
      isLoaded,
      completeSignIn: nothing,
      suggestedName: null,
      suggestedLastName: null,
      suggestedPicture: null,
      activatePending: nothing,
      signOut: nothing,
      signOutEverywhere: nothing,
      deleteAccount: nothing,
    }),
    [session, isLoaded],
  )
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
