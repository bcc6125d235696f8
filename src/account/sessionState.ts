import { router } from 'expo-router'
import { t } from '../i18n/i18n'
import { onAppState } from '../platform/appState'
import { api, isMfaChallenge, securityApi, track } from '../services/api'
import { log } from '../services/log'
import type { MfaChallenge, SignInReply } from '../services/records/account'
import type { Iso } from '../services/records/common'
import { runResets } from '../services/resets'
import { clearTosReauthNotice, TOS_VERSION } from '../services/signals'
import { createStore } from '../services/store'
import {
  ensureFreshToken,
  goodbyeOf,
  setAuthSession,
  setTokensRefreshedHandler,
  setUnauthorizedHandler,
  type Tokens,
} from '../services/tokens'
import { showError } from '../ui/popups'
import { wipeLocalAccountData } from './accountWipe'
import { forgetConsent, rememberConsent } from './consentMemory'
import {
  askCancelDeletion,
  clearDeletionNotice,
  markDeletionCancelled,
  markDeletionScheduled,
} from './deletion'
import { setMfaChallenge } from './mfaChallenge'
import { withStepUp } from './stepUp'
import {
  clearSession,
  keepFarewell,
  keptFarewell,
  loadSession,
  type Session,
  saveSession,
} from './storedSession'

/** Signed in, but the profile is not finished. It is never stored: a restart begins anew. */
export type PendingSignUp = Session

/** How long a goodbye is waited for. It goes on without that. */
const FAREWELL_MS = 6000
const FAREWELL_EVERY_MS = 10_000

export interface SignedIn {
  session: Session | null
  pending: PendingSignUp | null
  isLoaded: boolean
  suggestedName: string | null
  suggestedLastName: string | null
  suggestedPicture: string | null
}
type Suggestions = Pick<SignedIn, 'suggestedName' | 'suggestedLastName' | 'suggestedPicture'>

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

/** Who is signed in, and every way in and out. */
export function createSession() {
  const state = createStore<SignedIn>({
    session: null,
    pending: null,
    isLoaded: false,
    ...suggestionsFrom(undefined),
  })
  const change = (part: Partial<SignedIn>) => state.set({ ...state.get(), ...part })
  const present = () => state.get().session ?? state.get().pending
  // Counts those who signed in: what was begun for one of them must not end on the next.
  let signIns = 0
  const leaving = new Map<number, Promise<void>>()
  let forgetting: Promise<void> | null = null
  /** The last one. */
  let farewell: Session | null = null

  async function activate(session: Session): Promise<void> {
    clearTosReauthNotice()
    setAuthSession(session)
    change({ session, pending: null }) // before it is stored, so that tokens renewed meanwhile are kept
    await saveSession(session).catch((error: Error) => {
      log('session').warn(
        `[session] could not save the session securely (signed in for this run only): ${error.message}`,
      )
    })
  }

  async function forget(): Promise<void> {
    setAuthSession(null)
    change({ session: null, pending: null })
    runResets()
    // a session that can't be deleted is an error to report, and no reason to leave the rest behind
    const failure = await clearSession().then(
      () => null,
      (error: Error) => ({ error }),
    )
    await wipeLocalAccountData()
    if (!failure) return
    log('session').error(`could not delete the session, the next start opens it: ${failure.error.message}`)
    showError(t('errors.generic'))
    throw failure.error
  }

  /** The phone forgets `who`. Nothing happens when that one has gone and somebody else is in. */
  async function forgetAccount(who: number): Promise<void> {
    if (who !== signIns) return
    forgetting ??= forget().finally(() => {
      forgetting = null
    })
    await forgetting
  }

  /**
   * Once, and then in the background until the server has heard it, also after a restart. Somebody may be in again by
   * then.
   */
  async function sayGoodbye(left: Session): Promise<void> {
    const isHeard = goodbyeOf(left, () => present()?.userId === left.userId)
    const say = async () => {
      if (!(await isHeard().catch(() => false))) setTimeout(say, FAREWELL_EVERY_MS)
      else if (farewell === left) keepFarewell(null)
    }
    farewell = left
    keepFarewell(left)
    await say()
  }

  /** The phone forgets first: the app may be closed before a bad network lets the goodbye through. */
  async function leave(who: number): Promise<void> {
    const left = present()
    const enough = new Promise(resolve => setTimeout(resolve, FAREWELL_MS))
    await Promise.all([forgetAccount(who), left && Promise.race([sayGoodbye(left), enough])])
  }

  /** Whether its user takes back that the account is to be deleted. */
  async function isKept(session: Session, scheduledAt: Iso): Promise<boolean> {
    setAuthSession(session) // the next calls are this account's
    if (!(await askCancelDeletion(scheduledAt))) {
      setAuthSession(null)
      markDeletionScheduled(scheduledAt)
      void sayGoodbye(session)
      return false
    }
    try {
      await api.cancelDeletion()
      return true
    } catch (error) {
      setAuthSession(null)
      throw error
    }
  }

  async function tokensRefreshed(tokens: Tokens): Promise<void> {
    const { session, pending } = state.get()
    if (session) {
      const renewed = { ...session, ...tokens }
      change({ session: renewed })
      await saveSession(renewed)
    } else if (pending) {
      change({ pending: { ...pending, ...tokens } })
    }
  }

  return {
    get: state.get,
    use: state.use,

    /** Who was signed in when the app ended. The server is not asked: which one it is may not be known yet. */
    async load(): Promise<void> {
      const session = await loadSession()
      setAuthSession(session)
      change({ session, isLoaded: true })
    },

    /** Keeps the session fresh, and ends it when the server does. Gives what ends that. */
    start(): () => void {
      setTokensRefreshedHandler(tokensRefreshed)
      setUnauthorizedHandler(() => {
        forgetAccount(signIns).catch(() => undefined)
      })
      void ensureFreshToken()
      void keptFarewell().then(left => left && sayGoodbye(left))
      const stop = onAppState(appState => {
        if (appState === 'active') void ensureFreshToken()
      })
      return () => {
        stop()
        setTokensRefreshedHandler(null)
        setUnauthorizedHandler(null)
      }
    },

    async completeSignIn(reply: SignInReply | MfaChallenge): Promise<void> {
      if (isMfaChallenge(reply)) {
        setMfaChallenge(reply)
        router.push('/mfa')
        return
      }
      while (forgetting) await forgetting.catch(() => undefined) // or it would take the new session along
      signIns += 1
      setMfaChallenge(null)
      const session = sessionFrom(reply)
      track('onboarding.signed_in')

      const { deletion_pending, deletion_cancelled } = reply
      if (deletion_pending && !(await isKept(session, deletion_pending.scheduled_deletion_at))) return
      if (deletion_pending || deletion_cancelled) markDeletionCancelled()
      else clearDeletionNotice() // it was about the last account
      if (reply.email) {
        void rememberConsent(reply.email, reply.tos_version_accepted ?? TOS_VERSION)
      }

      if (reply.has_profile) {
        await activate(session)
        return
      }
      setAuthSession(session)
      change({ session: null, pending: session, ...suggestionsFrom(reply.google_profile) })
    },

    async activatePending(): Promise<void> {
      const { pending } = state.get()
      if (pending) await activate(pending)
    },

    /** A second press, or a lock screen that signs out too, joins the one that is under way. */
    signOut(): Promise<void> {
      const who = signIns
      const underWay = leaving.get(who)
      if (underWay) return underWay
      const left = leave(who).finally(() => leaving.delete(who))
      leaving.set(who, left)
      return left
    },

    async signOutEverywhere(): Promise<void> {
      const who = signIns
      await withStepUp(securityApi.revokeAllSessions)
      await forgetAccount(who)
    },

    async deleteAccount(): Promise<void> {
      const who = signIns
      const email = state.get().session?.email
      const { scheduled_deletion_at: scheduledAt } = await withStepUp(api.deleteAccount)
      if (email) await forgetConsent(email)
      if (who === signIns) markDeletionScheduled(scheduledAt)
      await forgetAccount(who)
    },
  }
}

export type SessionState = ReturnType<typeof createSession>
