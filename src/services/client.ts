import { type BareKey, t } from '../i18n/i18n'
import { appState } from '../platform/appState'
import { type FormPart, HttpFailure, type HttpReply, type HttpRequest, send } from '../platform/http'
import { timeZone } from '../platform/locale'
import { showError, subscribePopups, throttledOut } from '../ui/popups'
import { apiBaseUrl, classifyNetworkFailure, type NetworkFailure } from './baseUrl'
import { createBus } from './bus'
import { isWithin } from './isWithin'
import { log, responseLogLevel } from './log'
import { parseJson, withoutNulls } from './parseJson'
import { noteServerFailure, noteServerReached, probeNow, statusMeansUnreachable } from './reachability'
import { invalidateRecentGets, readOnce } from './recentGets'
import { redactBody, redactHeaders, redactPath, sanitizeText } from './redact'
import { appHeaders } from './requestHeaders'
import { emitIfShut, emitTermsRequired, isTosUpdateRequired } from './signals'
import {
  accessToken,
  currentSession,
  ensureFreshToken,
  handleSessionRevoked,
  handleTosUpdateRequired,
  isSessionRejection,
  isStepUpCode,
  recoverSession,
} from './tokens'
import { headerWantsSupport, requestSupport, WELLBEING_HEADER, wantsSupport } from './wellbeing'

export { APP_VERSION } from './requestHeaders'

export type Method = HttpRequest['method']

type WithText<Key> = Key extends `errors.${infer Code}` ? Code : never
/** Named, since a typo would show only when a reply is lost. */
type RefusalCode = WithText<BareKey> | 'nomination_already_handled'

/** What a call that changes the server's data says of itself. */
export interface ChangeOptions {
  /** What it changes beyond what its caller shows, also when the reply is lost. */
  changes?: Topic
  /**
   * It may be made twice: when its reply is lost and the server gives a sign of life, it goes out once more. Codes are
   * those that refuse only the repeat, since the first one had arrived: the call then gives null.
   */
  repeats?: true | readonly RefusalCode[]
}

export interface RequestOptions extends ChangeOptions {
  method?: Method
  body?: unknown
  query?: Record<string, string | number | boolean | undefined>
  /** Carries no session token and never signs anybody out. */
  anonymous?: boolean
  /** An access token in place of the session's. */
  bearer?: string
  timeoutMs?: number
}

export type Topic = 'activities' | 'friends'

const changes = createBus<[topic: Topic]>()
export const onChange = changes.on
export const tellChange = changes.emit

/** The one error of every server call. Status 0: no reply arrived. */
export class ApiError extends Error {
  readonly status: number
  readonly code: string
  /** Each code has a record of its own. */
  readonly details?: unknown
  /** Seconds. */
  readonly retryAfter?: number
  /** The whole reply. */
  readonly body?: unknown
  /** Whose call it was has signed out: nobody who is there now has asked. */
  isPast = false

  constructor(status: number, code: string, details?: unknown, retryAfter?: number, body?: unknown) {
    super(`${status} ${code}`)
    this.name = 'ApiError'
    this.status = status
    this.code = code
    this.details = details
    this.retryAfter = retryAfter
    this.body = body
  }

  get isNetworkError(): boolean {
    return this.status === 0
  }
}

/** What a call fails with whose session has ended before it was made. */
export function sessionEnded(): ApiError {
  return asPast(new ApiError(401, 'unauthorized'))
}

/** Somebody whose session the server has ended is still told so, unless somebody else is in by then. */
function asPast<T>(error: T): T {
  if (error instanceof ApiError) error.isPast = error.status !== 401 || accessToken() !== null
  return error
}

/** What the server, or the lack of one, says is wrong. Null for an error of another kind. */
export function codeOf(error: unknown): string | null {
  return error instanceof ApiError ? error.code : null
}

const GET_TIMEOUT_MS = 10_000
const WRITE_TIMEOUT_MS = 30_000
const RAW_TIMEOUT_MS = 10_000
/** The button has been busy for long, and the server has just answered. */
const REPEAT_TIMEOUT_MS = 10_000
/** After a longer time the phone has slept: what its user wanted then is not what they want now. */
const REPEAT_WITHIN_MS = 60_000
const POPUP_EVERY_MS = 30_000

// Changes

interface Change {
  path: string
  body: unknown
  /** A newer one of the same thing has gone out: that one counts, and a repeat would undo it. */
  isOvertaken: boolean
}
const underWay = new Set<Change>()
const ended = createBus<[change: Change]>()

/** Calls for each change that is on its way now, once it has arrived or failed. */
export function onLateChange(tell: () => void): () => void {
  const late = new Set(underWay)
  return ended.on(change => {
    if (late.has(change)) tell()
  })
}

const ID = /[0-9a-f]{8}(?:-[0-9a-f]{4}){3}-[0-9a-f]{12}/g
/** The other fields say what becomes of it. */
const NAMING_FIELD = /_id$|^kind$/

/** Whom or what a change is about. What follows an id doesn't count: somebody is asked, blocked and unblocked there. */
function subject({ path, body }: Change): string {
  const named = Object.entries(Object(body)).filter(([field]) => NAMING_FIELD.test(field))
  return [path.split(ID)[0], ...(path.match(ID) ?? []), ...named.map(([, value]) => value)].join(' ')
}

/** Two switches have one path, and so have two people who are added to a group. */
function isSameThing(one: Change, other: Change): boolean {
  const [a, b] = [subject(one), subject(other)]
  if (!a.startsWith(b) && !b.startsWith(a)) return false
  const [fields, others] = [one, other].map(({ body }) => Object.keys(Object(body))) as [string[], string[]]
  const isWhole = fields.length === 0 || others.length === 0
  return isWhole || fields.some(field => others.includes(field))
}

/** For every call that changes the server's data: what was read before is out of date. */
export async function sendChange<T>(
  path: string,
  { changes: topic, repeats, body }: ChangeOptions & { body?: unknown },
  send: (timeoutMs?: number) => Promise<T>,
): Promise<T> {
  const change = { path, body, isOvertaken: false }
  for (const earlier of underWay) {
    if (isSameThing(earlier, change)) earlier.isOvertaken = true
  }
  underWay.add(change)
  invalidateRecentGets()
  try {
    return await (repeats ? sendTwice(change, repeats, send) : send())
  } finally {
    underWay.delete(change)
    invalidateRecentGets()
    if (topic) changes.emit(topic)
    ended.emit(change)
  }
}

async function sendTwice<T>(
  change: Change,
  repeats: NonNullable<ChangeOptions['repeats']>,
  send: (timeoutMs?: number) => Promise<T>,
): Promise<T> {
  const session = currentSession()
  const startedAt = Date.now()
  try {
    return await send()
  } catch (error) {
    if (!(error instanceof ApiError && error.isNetworkError)) throw error
    const answers = await probeNow()
    if (session !== currentSession()) throw asPast(error)
    const isRecent = isWithin(REPEAT_WITHIN_MS, startedAt, Date.now())
    if (!answers || !isRecent || change.isOvertaken) throw error
  }
  try {
    return await send(REPEAT_TIMEOUT_MS)
  } catch (error) {
    if (repeats !== true && repeats.some(code => code === codeOf(error))) return null as T
    throw error
  }
}

// Calls

export async function request<T>(path: string, options: RequestOptions = {}): Promise<T> {
  if ((options.method ?? 'GET') !== 'GET' || options.bearer !== undefined) {
    return sendChange(
      path,
      options,
      (timeoutMs = options.timeoutMs) => sendRequest(path, { ...options, timeoutMs }) as Promise<T>,
    )
  }

  const who = options.anonymous ? '-' : (accessToken() ?? '')
  const key = `${who} ${apiBaseUrl()}${path} ${JSON.stringify(options.query ?? {})}`
  return readOnce(key, () => sendRequest(path, options) as Promise<T>)
}

async function sendRequest(path: string, options: RequestOptions): Promise<unknown> {
  if (options.anonymous || options.bearer !== undefined) return sendOnce(path, options, true)
  return withSession(path, isLast => sendOnce(path, options, isLast))
}

/**
 * Runs a call with the session's token: renewed first when it is about to expire, and once more with a new one
 * when the server refuses it. The call belongs to the session in which it was made. When that ends meanwhile, it
 * fails, since the next session may be somebody else's.
 */
export async function withSession<T>(path: string, attempt: (isLast: boolean) => Promise<T>): Promise<T> {
  const session = currentSession()
  try {
    return await attemptTwice(path, attempt, session)
  } catch (error) {
    throw session === currentSession() ? error : asPast(error)
  }
}

async function attemptTwice<T>(
  path: string,
  attempt: (isLast: boolean) => Promise<T>,
  session: number,
): Promise<T> {
  await ensureFreshToken()
  if (session !== currentSession()) throw sessionEnded()
  const token = accessToken()
  if (!token) return attempt(true)
  try {
    return await attempt(false)
  } catch (error) {
    const rejected = error instanceof ApiError && isSessionRejection(error.status, error.code, path)
    if (!rejected) throw error
    const recovery = await recoverSession(token)
    if (recovery !== 'retry' || session !== currentSession()) throw error
  }
  return attempt(true)
}

function queryText(query: RequestOptions['query'] = {}): string {
  const entries = Object.entries(query).filter(([, value]) => value !== undefined)
  const text = entries.map(
    ([name, value]) => `${encodeURIComponent(name)}=${encodeURIComponent(String(value))}`,
  )
  return text.length > 0 ? `?${text.join('&')}` : ''
}

async function sendOnce(path: string, options: RequestOptions, isLast: boolean): Promise<unknown> {
  const method = options.method ?? 'GET'
  const hasSession = !options.anonymous && options.bearer === undefined
  const body = options.body === undefined ? undefined : JSON.stringify(options.body)
  const reply = await exchange({
    method,
    path: path + queryText(options.query),
    bearer: options.bearer ?? (hasSession ? accessToken() : null),
    hasSession,
    isLast,
    body,
    timeoutMs: options.timeoutMs ?? (method === 'GET' ? GET_TIMEOUT_MS : WRITE_TIMEOUT_MS),
    logged: () => ({
      ...(options.body !== undefined && { body: redactBody(options.body) }),
      bytes: body?.length ?? 0,
    }),
  })
  if (reply.ok) return reply.body
  if (reply.status === 403 && reply.fields.error === 'terms_acceptance_required') emitTermsRequired()
  const { error, retry_after: retryAfterS } = reply.fields
  throw new ApiError(
    reply.status,
    typeof error === 'string' && error ? error : 'unknown_error',
    detailsOf(reply.fields),
    typeof retryAfterS === 'number' ? retryAfterS : undefined,
    reply.body ?? undefined,
  )
}

const ONE_TIME_CODE_FIELDS = ['attempts_left', 'max_attempts', 'retry_at', 'lockout_seconds', 'tier']

function detailsOf(fields: Record<string, unknown>): unknown {
  const given = fields.details ?? fields.fields
  if (given !== undefined && given !== null) return given
  const ofCode = ONE_TIME_CODE_FIELDS.filter(name => fields[name] !== undefined)
  return ofCode.length > 0 ? Object.fromEntries(ofCode.map(name => [name, fields[name]])) : undefined
}

const logger = log('api')

export interface Exchange {
  method: Method
  /** With its query. */
  path: string
  bearer: string | null
  /** The call is made for the signed-in user: a refusal may end the session. */
  hasSession: boolean
  /** No other attempt can follow. */
  isLast: boolean
  body?: string | FormPart[]
  timeoutMs: number
  /** What the log tells of the body. */
  logged?: () => object
}

export interface Answer {
  ok: boolean
  status: number
  /** Null when there is none, or none that is JSON. */
  body: unknown
  /** The body's fields; empty when it is no record. */
  fields: Record<string, unknown>
}

/**
 * One attempt to reach the server, with all that the rest of the app has to hear of it: the log, the reachability
 * of the server and the replies that concern more than this call.
 */
export async function exchange(call: Exchange): Promise<Answer> {
  const session = currentSession()
  const isUpload = Array.isArray(call.body)
  const zone = timeZone()
  const headers = {
    ...appHeaders(),
    ...(zone && { 'X-Time-Zone': zone }),
    ...(call.body !== undefined && !isUpload && { 'Content-Type': 'application/json' }),
    ...(call.bearer && { Authorization: `Bearer ${call.bearer}` }),
  }
  const line = `${call.method} ${redactPath(call.path)}`
  if (logger.enabled('trace')) {
    logger.trace(`→ ${line}${isUpload ? ' (multipart/form-data)' : ''}`, {
      headers: redactHeaders(headers),
      ...call.logged?.(),
      timeout_ms: call.timeoutMs,
    })
  }

  const startedAt = Date.now()
  let reply: HttpReply
  try {
    const { method, body, timeoutMs } = call
    reply = await send({ url: apiBaseUrl() + call.path, method, headers, body, timeoutMs })
  } catch (error) {
    throw noReply(error, isUpload ? `upload ${redactPath(call.path)}` : line, Date.now() - startedAt)
  }

  const { status } = reply
  const body = status === 204 ? null : withoutNulls(parseJson(reply.text))
  const fields = Object(body) as Record<string, unknown>
  const ok = status >= 200 && status < 300

  if (statusMeansUnreachable(status, fields.error)) noteServerFailure()
  else noteServerReached()
  // a late answer about a session that has ended concerns neither the next user nor their session
  const isCurrent = session === currentSession()
  const asksSupport = wantsSupport(body) || headerWantsSupport(reply.header(WELLBEING_HEADER))
  if (asksSupport && isCurrent) requestSupport()

  const requestId = reply.header('x-request-id')
  logger[responseLogLevel(status)](`← ${line.split('?')[0]} ${status} ${Date.now() - startedAt}ms`, {
    ...(requestId && { request_id: requestId }),
    ...((!ok || logger.enabled('trace')) && { response: redactBody(body) }),
  })

  if (!ok) {
    if (call.hasSession && isCurrent) {
      const ends = call.isLast || call.path.startsWith('/api/v1/auth/')
      if (status === 401 && ends && !isStepUpCode(fields.error)) handleSessionRevoked()
      if (isTosUpdateRequired(status, body)) handleTosUpdateRequired()
    }
    emitIfShut(status, body)
  }
  return { ok, status, body, fields }
}

function noReply(error: unknown, line: string, tookMs: number): ApiError {
  const timedOut = error instanceof HttpFailure && error.reason === 'timeout'
  const failure: NetworkFailure = timedOut ? 'timeout' : classifyNetworkFailure(error)
  const what = failure === 'tls' ? 'TLS handshake / certificate failure' : 'network error'
  const { name, message } = Object(error)
  logger.error(`✗ ${line} ${what} after ${tookMs}ms`, {
    name,
    message: sanitizeText(String(message ?? '')),
    failure,
    timed_out: failure === 'timeout',
    api_base: apiBaseUrl(),
  })
  noteServerFailure()
  // one lost call, or one address that never answers, is no lost connection
  void probeNow().then(answers => {
    if (!answers) reportNoConnection()
  })
  return new ApiError(0, 'network_error', { failure })
}

/** When the user has read it last, whoever told it. */
let toldAt: number | undefined
subscribePopups(popup => {
  if (popup?.message === t('errors.network_error')) toldAt = Date.now()
})

/**
 * However many calls fail at once, the user reads it once. Whoever pressed something reads it each time: the screen
 * says so itself, and must not be silenced by a call that nobody waited for.
 */
export function reportNoConnection(): void {
  if (appState() !== 'active') return // it may be back when the user is
  if (!throttledOut(toldAt, POPUP_EVERY_MS, Date.now())) showError(t('errors.network_error'))
}

/** A plain call past everything above: no headers of ours, no log, no popup. Rejects without a reply. */
export function fetchWithTimeout(
  url: string,
  settings: Partial<Omit<HttpRequest, 'url' | 'timeoutMs'>> = {},
): Promise<HttpReply> {
  return send({ method: 'GET', headers: {}, ...settings, url, timeoutMs: RAW_TIMEOUT_MS })
}
