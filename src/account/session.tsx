import { router } from 'expo-router'
import { createContext, type ReactNode, useContext, useEffect, useMemo, useRef, useState } from 'react'
import { onAppState } from '../platform/appState'
import { api, isMfaChallenge, securityApi, track } from '../services/api'
import { log } from '../services/log'
import type { MfaChallenge, SignInReply } from '../services/records/account'
import { runResets } from '../services/resets'
import { clearTosReauthNotice, TOS_VERSION } from '../services/signals'
import {
  ensureFreshToken,
  setAuthSession,
  setTokensRefreshedHandler,
  setUnauthorizedHandler,
  type Tokens,
} from '../services/tokens'
import { forgetConsent, rememberConsent } from './consentMemory'
import { askCancelDeletion, markDeletionCancelled, markDeletionScheduled } from './deletion'
import { wipeLocalAccountData } from './localData'
import { setMfaChallenge } from './mfaChallenge'
import { withStepUp } from './stepUp'
import { clearSession, loadSession, type Session, saveSession } from './storedSession'

export type { Session }
/** Signed in, but the profile is not finished. It is never stored: a restart begins anew. */
export type PendingSignUp = Session

/** How long a sign-out waits for the server, for each of its two calls. */
const FAREWELL_MS = 3000

export interface SessionContext {
  session: Session | null
  pending: PendingSignUp | null
  isLoaded: boolean
  completeSignIn(reply: SignInReply | MfaChallenge): Promise<void>
  suggestedName: string | null
  suggestedLastName: string | null
  suggestedPicture: string | null
  activatePending(): Promise<void>
  signOut(): Promise<void>
  signOutEverywhere(): Promise<void>
  deleteAccount(): Promise<void>
}

type SignedIn = Pick<SessionContext, 'session' | 'pending'>
type Suggestions = Pick<SessionContext, 'suggestedName' | 'suggestedLastName' | 'suggestedPicture'>

const NOBODY: SignedIn = { session: null, pending: null }
const Context = createContext<SessionContext | null>(null)

function sessionFrom(reply: SignInReply): Session {
  return {
    userId: reply.user_id,
    email: reply.email ?? '',
    token: reply.token,
    expiresAt: Date.now() + reply.expires_in * 1000,
    refreshToken: reply.refresh_token || null,
  }
}

/** The names and the picture that profile setup offers. */
export function suggestionsFrom(profile: SignInReply['google_profile']): Suggestions {
  const { given_name: given, family_name: family, name, picture } = profile ?? {}
  return {
    suggestedName: (family ? (given ?? name) : name) ?? null,
    suggestedLastName: family ?? null,
    suggestedPicture: picture ?? null,
  }
}

/** The server is told goodbye, not waited for: a dead network must not keep anybody signed in. */
async function farewell(call: () => Promise<unknown>): Promise<void> {
  let timer: ReturnType<typeof setTimeout> | undefined
  const enough = new Promise<void>(resolve => {
    timer = setTimeout(resolve, FAREWELL_MS)
  })
  await Promise.race([call().catch(() => undefined), enough])
  clearTimeout(timer)
}

export function SessionProvider({ children }: { children: ReactNode }) {
  const [shown, setShown] = useState(NOBODY)
  const [isLoaded, setIsLoaded] = useState(false)
  const [suggestions, setSuggestions] = useState<Suggestions>(() => suggestionsFrom(undefined))
  // Written first: what happens between two redraws must act on the session as it is, not as it is drawn.
  const current = useRef(NOBODY)
  // Counts those who signed in: what was begun for one of them must not end on the next.
  const signIns = useRef(0)
  const leaving = useRef(new Map<number, Promise<void>>())
  const forgetting = useRef<Promise<void> | null>(null)

  const actions = useMemo(() => {
    const become = (next: SignedIn) => {
      current.current = next
      setShown(next)
    }

    const activate = async (session: Session) => {
      clearTosReauthNotice()
      setAuthSession(session)
      become({ session, pending: null }) // before it is stored, so that tokens renewed meanwhile are kept
      await saveSession(session).catch((error: Error) => {
        log('session').warn(
          `[session] could not save the session securely (signed in for this run only): ${error.message}`,
        )
      })
    }

    const forget = async () => {
      setAuthSession(null)
      become(NOBODY)
      runResets()
      // a session that can't be deleted is an error to report, and no reason to leave the rest behind
      const failure = await clearSession().then(
        () => null,
        (error: unknown) => ({ error }),
      )
      await wipeLocalAccountData()
      if (failure) throw failure.error
    }
    /** The phone forgets `who`. Nothing happens when that one has gone and somebody else is in. */
    const forgetAccount = async (who: number) => {
      if (who !== signIns.current) return
      forgetting.current ??= forget().finally(() => {
        forgetting.current = null
      })
      await forgetting.current
    }

    const leave = async (who: number) => {
      if (current.current !== NOBODY) {
        await farewell(api.clearPushToken)
        await farewell(api.logout)
      }
      await forgetAccount(who)
    }

    return {
      async start() {
        const session = await loadSession()
        setAuthSession(session)
        if (session) become({ session, pending: null })
        void ensureFreshToken()
        setIsLoaded(true)
      },

      async tokensRefreshed(tokens: Tokens) {
        const { session, pending } = current.current
        if (session) {
          const renewed = { ...session, ...tokens }
          become({ session: renewed, pending: null })
          await saveSession(renewed)
        } else if (pending) {
          become({ session: null, pending: { ...pending, ...tokens } })
        }
      },

      unauthorized() {
        forgetAccount(signIns.current).catch(() => undefined)
      },

      async completeSignIn(reply: SignInReply | MfaChallenge) {
        if (isMfaChallenge(reply)) {
          setMfaChallenge(reply)
          router.push('/mfa')
          return
        }
        await forgetting.current?.catch(() => undefined) // or it would take the new session along
        signIns.current += 1
        setMfaChallenge(null)
        const session = sessionFrom(reply)
        track('onboarding.signed_in')

        if (reply.deletion_pending) {
          const { scheduled_deletion_at: scheduledAt } = reply.deletion_pending
          setAuthSession(session) // the next calls are this account's
          if (!(await askCancelDeletion(scheduledAt))) {
            await farewell(api.logout)
            setAuthSession(null)
            markDeletionScheduled(scheduledAt)
            return
          }
          try {
            await api.cancelDeletion()
          } catch (error) {
            setAuthSession(null)
            throw error
          }
          markDeletionCancelled()
        }
        if (reply.deletion_cancelled) markDeletionCancelled()
        if (reply.email) {
          void rememberConsent(reply.email, reply.tos_version_accepted ?? TOS_VERSION)
        }

        if (reply.has_profile) {
          await activate(session)
          return
        }
        setAuthSession(session)
        setSuggestions(suggestionsFrom(reply.google_profile))
        become({ session: null, pending: session })
      },

      async activatePending() {
        const { pending } = current.current
        if (pending) await activate(pending)
      },

      /** A second press, or a lock screen that signs out too, joins the one that is under way. */
      signOut() {
        const who = signIns.current
        const underWay = leaving.current.get(who)
        if (underWay) return underWay
        const left = leave(who).finally(() => leaving.current.delete(who))
        leaving.current.set(who, left)
        return left
      },

      async signOutEverywhere() {
        const who = signIns.current
        await withStepUp(securityApi.revokeAllSessions)
        await forgetAccount(who)
      },

      async deleteAccount() {
        const who = signIns.current
        const email = current.current.session?.email
        const { scheduled_deletion_at: scheduledAt } = await withStepUp(api.deleteAccount)
        if (email) await forgetConsent(email)
        if (who === signIns.current) markDeletionScheduled(scheduledAt)
        await forgetAccount(who)
      },
    }
  }, [])

  useEffect(() => {
    setTokensRefreshedHandler(actions.tokensRefreshed)
    setUnauthorizedHandler(actions.unauthorized)
    void actions.start()
    const stop = onAppState(state => {
      if (state === 'active') void ensureFreshToken()
    })
    return () => {
      stop()
      setTokensRefreshedHandler(null)
      setUnauthorizedHandler(null)
    }
  }, [actions])

  const value = useMemo<SessionContext>(() => {
    const { completeSignIn, activatePending, signOut, signOutEverywhere, deleteAccount } = actions
    return {
      ...shown,
      ...suggestions,
      isLoaded,
      completeSignIn,
      activatePending,
      signOut,
      signOutEverywhere,
      deleteAccount,
    }
  }, [actions, shown, suggestions, isLoaded])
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
