import { send } from '../../platform/http'
import { apiBaseUrl, classifyNetworkFailure } from '../../services/baseUrl'
import { APP_VERSION } from '../../services/client'
import { installIdHeader } from '../../services/installId'
import { parseJson } from '../../services/parseJson'
import type { SignInReply } from '../../services/records/account'
import type { ServerInfo } from '../../services/records/app'
import { type PingVerdict, pingVerdict, type ServerKind } from '../../services/serverOverride'
import { claimsOf } from '../../services/tokenClaims'
import { accessToken } from '../../services/tokens'

// Past the shared client: a tester wants to see what the server itself answers, and these calls must neither renew
// nor end the session.

const JSON_ONLY = { Accept: 'application/json' }
const PROBE_MS = 5000
const INFO_MS = 5000
const EXCHANGE_MS = 10_000

const isOk = (status: number) => status >= 200 && status < 300

export type ProbeResult = PingVerdict | { ok: false; reason: 'timeout' | 'tls' | 'network' }

export async function probe(url: string, kind: ServerKind): Promise<ProbeResult> {
  const start = performance.now()
  try {
    const { status } = await send({ url, method: 'GET', headers: JSON_ONLY, timeoutMs: PROBE_MS })
    return pingVerdict(status, Math.round(performance.now() - start), kind)
  } catch (error) {
    const timedOut = Object(error).reason === 'timeout'
    return { ok: false, reason: timedOut ? 'timeout' : classifyNetworkFailure(error) }
  }
}

export type ServerInfoResult =
  | { ok: true; ms: number; info: ServerInfo; side: string | null }
  | { ok: false; reason: 'signed_out' | 'disabled' | 'error' }

export async function fetchServerInfo(): Promise<ServerInfoResult> {
  const token = accessToken()
  if (!token) return { ok: false, reason: 'signed_out' }
  const start = performance.now()
  try {
    const reply = await send({
      url: `${apiBaseUrl()}/api/v1/app/server-info`,
      method: 'GET',
      headers: { ...JSON_ONLY, Authorization: `Bearer ${token}`, ...installIdHeader() },
      timeoutMs: INFO_MS,
    })
    if (reply.status === 404) return { ok: false, reason: 'disabled' }
    if (reply.status === 401) return { ok: false, reason: 'signed_out' }
    const info = parseJson(reply.text) as ServerInfo | null
    if (!isOk(reply.status) || !info?.token || !info.keys) return { ok: false, reason: 'error' }
    return { ok: true, ms: Math.round(performance.now() - start), info, side: reply.header('x-mevra-side') }
  } catch {
    return { ok: false, reason: 'error' }
  }
}

export type Side = { kind: 'live' | 'next' | 'unknown' } | { kind: 'pinned'; server: string }

/** Which of the server's versions answers. */
export function describeSide(side: string | null): Side {
  if (side === 'live' || side === 'next') return { kind: side }
  const [, server] = /^pin_(gateway(?:-\d{1,2})?)$/.exec(side ?? '') ?? []
  return server ? { kind: 'pinned', server } : { kind: 'unknown' }
}

export function looksLikeRefreshToken(text: string): boolean {
  return /^[\w-]{20,200}$/.test(text) // \w is ASCII alone
}

/** Whose access token it is. */
export function jwtSubject(token: string): string | null {
  const { sub } = claimsOf(token)
  return typeof sub === 'string' && /^[\da-f-]{36}$/i.test(sub) ? sub : null
}

export type Exchange =
  { ok: true; session: SignInReply } | { ok: false; reason: 'invalid' | 'network' | 'rejected' }

/** Signs in with a refresh token that a test has made. */
export async function exchangeTestSession(text: string): Promise<Exchange> {
  const refreshToken = text.trim()
  if (!looksLikeRefreshToken(refreshToken)) return { ok: false, reason: 'invalid' }
  let body: Record<string, unknown>
  try {
    const reply = await send({
      url: `${apiBaseUrl()}/api/v1/auth/refresh`,
      method: 'POST',
      headers: {
        ...JSON_ONLY,
        'Content-Type': 'application/json',
        'X-App-Version': APP_VERSION,
        ...installIdHeader(),
      },
      body: JSON.stringify({ refresh_token: refreshToken }),
      timeoutMs: EXCHANGE_MS,
    })
    if (!isOk(reply.status)) return { ok: false, reason: 'rejected' }
    body = Object(parseJson(reply.text))
  } catch {
    return { ok: false, reason: 'network' }
  }

  const { token, expires_in } = body
  const userId = typeof token === 'string' ? jwtSubject(token) : null
  if (typeof token !== 'string' || !userId || typeof expires_in !== 'number') {
    return { ok: false, reason: 'rejected' }
  }
  const next = body.refresh_token
  return {
    ok: true,
    session: {
      token,
      expires_in,
      refresh_token: typeof next === 'string' ? next : null,
      user_id: userId,
      email: '',
      has_profile: true,
    },
  }
}
