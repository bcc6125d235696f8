import { type HttpReply, type HttpRequest, send } from '../platform/http'
import { apiBaseUrl } from './baseUrl'
import { isWithin } from './isWithin'
import { log, responseLogLevel } from './log'
import { parseJson } from './parseJson'
import { appHeaders } from './requestHeaders'
import { emitIfShut, markTosReauthRequired } from './signals'

export interface Tokens {
  token: string
  refreshToken: string | null
  /** Of the access token, epoch milliseconds. */
  expiresAt: number
}

export type RefreshResult = 'refreshed' | 'signed_out' | 'none' | 'retry_later'
export type RecoveryResult = 'retry' | 'signed_out' | 'keep'

export const REFRESH_MARGIN_MS = 120_000
export const REFRESH_RETRY_MS = 15_000
export const REFRESH_RETRY_MAX_MS = 300_000
const REFRESH_TIMEOUT_MS = 10_000
const PUSHES_END_MS = 3000
const REFRESH_PATH = '/api/v1/auth/refresh'

const logger = log('api')

let userId: string | null = null
let tokens: Tokens | null = null
/** `isLost`: there was no reply. */
let pause: { since: number; ms: number; isLost: boolean } | null = null
let onRefreshed: ((tokens: Tokens) => Promise<void>) | null = null
let onUnauthorized: (() => void) | null = null

/** Counts the sessions of this run: a call that was made in one must never go out in the next. */
let session = 0
let joinRefresh = singleFlight(refresh)

export function currentSession(): number {
  return session
}

/** A user who finishes the sign-up stays in the same session; every other change of user begins a new one. */
export function setAuthSession(next: (Tokens & { userId: string }) | null): void {
  if ((next?.userId ?? null) !== userId) {
    session += 1
    joinRefresh = singleFlight(refresh) // the next user must not wait for an answer about the last one
  }
  userId = next?.userId ?? null
  tokens = next && { token: next.token, refreshToken: next.refreshToken, expiresAt: next.expiresAt }
  pause = null
}

export function setTokensRefreshedHandler(handler: ((tokens: Tokens) => Promise<void>) | null): void {
  onRefreshed = handler
}

export function setUnauthorizedHandler(handler: (() => void) | null): void {
  onUnauthorized = handler
}

export function accessToken(): string | null {
  return tokens?.token ?? null
}

export function hasRefreshToken(): boolean {
  return Boolean(tokens?.refreshToken)
}

export function accessTokenDue(): boolean {
  return Boolean(tokens?.refreshToken) && shouldRefresh(tokens?.expiresAt, Date.now())
}

/** The server has ended the session: signs out on this phone. */
export function handleSessionRevoked(): void {
  if (tokens) onUnauthorized?.()
}

export function handleTosUpdateRequired(): void {
  markTosReauthRequired()
  handleSessionRevoked()
}

export function shouldRefresh(expiresAt: number | null | undefined, now: number, margin = REFRESH_MARGIN_MS) {
  return Number.isFinite(expiresAt) && expiresAt! - now <= margin
}

export function classifyRefreshFailure(status: number, code: unknown): 'sign_out' | 'retry' {
  return status === 401 || code === 'refresh_invalid' || code === 'refresh_reused' ? 'sign_out' : 'retry'
}

export function refreshRetryDelayMs(retryAfterS: unknown): number {
  if (typeof retryAfterS !== 'number' || !Number.isFinite(retryAfterS)) return REFRESH_RETRY_MS
  return Math.min(Math.max(retryAfterS * 1000, REFRESH_RETRY_MS), REFRESH_RETRY_MAX_MS)
}

export function tokensFromResponse(body: unknown, now: number): Tokens | null {
  const { token, expires_in: expiresInS, refresh_token: refreshToken } = Object(body)
  if (typeof token !== 'string' || !token) return null
  if (typeof expiresInS !== 'number' || !Number.isFinite(expiresInS) || expiresInS <= 0) return null
  return {
    token,
    expiresAt: now + expiresInS * 1000,
    refreshToken: typeof refreshToken === 'string' && refreshToken ? refreshToken : null,
  }
}

/** A refused step-up code says nothing about the session, and neither does a refused sign-in. */
export function isSessionRejection(status: number, code: unknown, path: string): boolean {
  return status === 401 && !isStepUpCode(code) && !path.startsWith('/api/v1/auth/')
}

export function isStepUpCode(code: unknown): boolean {
  return typeof code === 'string' && code.startsWith('step_up_')
}

/** Whoever calls while a run is pending gets that one. */
export function singleFlight<T>(operation: () => Promise<T>): () => Promise<T> {
  let pending: Promise<T> | null = null
  return () => {
    pending ??= operation().finally(() => {
      pending = null
    })
    return pending
  }
}

/** Before a call: renews a token that is about to expire. Never fails; a bad outcome shows in the call itself. */
export async function ensureFreshToken(): Promise<void> {
  if (accessTokenDue()) await refreshSession()
}

export async function refreshSession(): Promise<RefreshResult> {
  try {
    return await joinRefresh()
  } catch {
    return 'retry_later'
  }
}

/** After a call that was refused with `usedToken`: is there another token to try it with? */
export async function recoverSession(usedToken: string): Promise<RecoveryResult> {
  if (!tokens) return 'signed_out'
  if (tokens.token !== usedToken) return 'retry'
  if (!tokens.refreshToken) {
    handleSessionRevoked()
    return 'signed_out'
  }
  if (pause?.isLost) pause = null // the server answers again
  const result = await refreshSession()
  if (result === 'refreshed') return 'retry'
  if (result === 'retry_later') return 'keep'
  const held = accessToken()
  return result === 'none' && held && held !== usedToken ? 'retry' : 'signed_out'
}

function pauseFor(ms: number, isLost = false): void {
  pause = { since: Date.now(), ms, isLost }
}

function askForTokens(server: string, refreshToken: string): Promise<HttpReply> {
  return send({
    url: server + REFRESH_PATH,
    method: 'POST',
    headers: { ...appHeaders(), 'Content-Type': 'application/json' },
    body: JSON.stringify({ refresh_token: refreshToken }),
    timeoutMs: REFRESH_TIMEOUT_MS,
  })
}

/**
 * For a session that this phone forgets. What it gives says goodbye to the server, and tells whether that has heard it;
 * it fails without a reply. It goes past the shared client: whoever has left has nothing to hear of it. `isBack`: the
 * same user is in again.
 */
export function goodbyeOf(left: Tokens, isBack: () => boolean): () => Promise<boolean> {
  const server = apiBaseUrl() // another one may be chosen later
  let held = left // renewed if it has run out, and stored nowhere
  const tell = async (method: HttpRequest['method'], path: string, timeoutMs: number) => {
    const headers = { ...appHeaders(), Authorization: `Bearer ${held.token}` }
    const { status } = await send({ url: `${server}/api/v1/users/me/${path}`, method, headers, timeoutMs })
    return status
  }

  return async () => {
    if (held.refreshToken && shouldRefresh(held.expiresAt, Date.now())) {
      const { status, text } = await askForTokens(server, held.refreshToken)
      const body = parseJson(text)
      const renewed = tokensFromResponse(body, Date.now())
      if (!renewed) return classifyRefreshFailure(status, Object(body).error) === 'sign_out'
      held = renewed
    }
    // First, since it needs the session; but the app may be closed before a dead network lets it through. Whoever is back
    // wants this phone's pushes.
    if (!isBack()) await tell('DELETE', 'push-token', PUSHES_END_MS).catch(() => undefined)
    const status = await tell('POST', 'logout', REFRESH_TIMEOUT_MS)
    return status < 500 && status !== 429 // any other refusal says that the session is over
  }
}

async function refresh(): Promise<RefreshResult> {
  const usedRefreshToken = tokens?.refreshToken
  const base = apiBaseUrl()
  if (!usedRefreshToken) return 'none'
  if (pause && isWithin(pause.ms, pause.since, Date.now())) return 'retry_later'

  const startedAt = Date.now()
  const took = () => `${Date.now() - startedAt}ms`
  let reply: HttpReply
  try {
    reply = await askForTokens(base, usedRefreshToken)
  } catch (error) {
    logger.warn(`✗ POST ${REFRESH_PATH} network error after ${took()}: session kept`, {
      name: (error as Error).name,
    })
    if (tokens?.refreshToken === usedRefreshToken) pauseFor(REFRESH_RETRY_MS, true)
    return 'retry_later'
  }

  const { status } = reply
  const body = parseJson(reply.text)
  const { error, retry_after: retryAfterS } = Object(body)
  const ok = status >= 200 && status < 300
  const requestId = reply.header('x-request-id')
  logger[responseLogLevel(status)](`← POST ${REFRESH_PATH} ${status} ${took()}`, {
    ...(requestId && { request_id: requestId }),
    ...(!ok && { error }),
  })
  // signed out, signed in anew or moved to another server meanwhile: this answer is about the past
  if (tokens?.refreshToken !== usedRefreshToken || apiBaseUrl() !== base) return 'none'

  if (ok) {
    const renewed = tokensFromResponse(body, Date.now())
    if (!renewed) {
      pauseFor(REFRESH_RETRY_MS)
      return 'retry_later'
    }
    tokens = renewed
    try {
      await onRefreshed?.(renewed)
    } catch (failure) {
      logger.error('refreshed session could not be stored', { name: (failure as Error).name })
    }
    return 'refreshed'
  }

  if (classifyRefreshFailure(status, error) === 'sign_out') {
    logger.warn(`session ended by the gateway (${typeof error === 'string' ? error : status}): signing out`)
    handleSessionRevoked()
    return 'signed_out'
  }

  emitIfShut(status, body)
  pauseFor(refreshRetryDelayMs(retryAfterS))
  return 'retry_later'
}
