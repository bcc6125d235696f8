import { setTimeout as pause } from 'node:timers/promises'
import type { FastifyInstance, FastifyReply, FastifyRequest } from 'fastify'
import type { Id, Iso } from '../../src/services/records/common'
import type { World } from '../world'
import type { Headers, Session, User } from './people'
import { Refusal, refuse } from './refusal.ts'

/** What a test reads about a call that came in. */
export interface LoggedCall {
  n: number
  at: Iso
  user: Id | null
  on: string
  path: string
  query: Record<string, string>
  headers: Headers
  body: unknown
  status: number | null
}

export interface Upload {
  name: string
  type: string
  data: Buffer
}

export interface Call {
  params: Record<string, string>
  query: Record<string, string>
  headers: Headers
  body: unknown
  /** The parts of an upload. */
  parts: Record<string, string | Upload>
  /** The bearer, whoever gave it. */
  token: string | undefined
  lang: 'he' | 'en'
  zone: string
  replyHeaders: Record<string, string>
}
export type UserCall = Call & { user: User; session: Session }

/** A reply that is no JSON. */
export class FileReply {
  readonly type: string
  readonly data: Buffer | string
  constructor(type: string, data: Buffer | string) {
    this.type = type
    this.data = data
  }
}

interface Outcome {
  status: number
  headers: Record<string, string>
  body: unknown
}
type Route = {
  on: string
  access: 'open' | 'signedIn' | 'outside' | 'page'
  run: (call: UserCall) => unknown
}

export const API = '/api/v1'
const MAX_UPLOAD_BYTES = 80_000_000
const METHODS = 'GET, POST, PUT, PATCH, DELETE'
const SENT_HEADERS =
  'Accept, Accept-Language, Authorization, Content-Type, X-App-Language, X-App-Version, X-Device-Name, X-Device-Platform, X-Install-Id, X-Time-Zone'
const READ_HEADERS = 'x-request-id, x-mevra-wellbeing, x-mevra-side'

/** What a user may still do who has not accepted the terms in force. */
const BEFORE_TERMS = new Set([
  'POST /legal/accept',
  'POST /users/me/logout',
  'POST /users/me/push-token',
  'DELETE /users/me/push-token',
])

export function isOlder(version: string, wanted: string): boolean {
  const [have, want] = [version, wanted].map(text => text.split('.').map(Number)) as [number[], number[]]
  for (let i = 0; i < want.length; i++) {
    if ((have[i] ?? 0) !== want[i]) return (have[i] ?? 0) < want[i]!
  }
  return false
}

function knownZone(zone: string | undefined): string {
  try {
    return new Intl.DateTimeFormat('en', { timeZone: zone ?? 'UTC' }).resolvedOptions().timeZone
  } catch {
    return 'UTC'
  }
}

export function createHttp(world: World, app: FastifyInstance) {
  const log = world.keep([] as LoggedCall[])
  const stalled = new Set<FastifyReply>()
  let count = 0
  let generation = 0
  world.onReset(() => {
    generation++
    for (const reply of stalled) reply.raw.destroy()
    stalled.clear()
  })

  app.removeAllContentTypeParsers()
  app.addContentTypeParser('*', { parseAs: 'buffer', bodyLimit: MAX_UPLOAD_BYTES }, (_, body, done) =>
    done(null, body),
  )
  app.addHook('onRequest', async (request, reply) => {
    reply.headers({
      'Access-Control-Allow-Origin': '*',
      'Access-Control-Expose-Headers': READ_HEADERS,
      'Cache-Control': 'no-store',
    })
    if (request.method !== 'OPTIONS') return
    return reply
      .code(204)
      .headers({ 'Access-Control-Allow-Methods': METHODS, 'Access-Control-Allow-Headers': SENT_HEADERS })
      .send()
  })
  app.setErrorHandler((error: { statusCode?: number; message: string }, _, reply) => {
    const tooLarge = error.statusCode === 413
    if (!tooLarge) console.error(error)
    return reply.code(error.statusCode ?? 500).send({ error: tooLarge ? 'file_too_large' : 'internal_error' })
  })

  function record(entry: Omit<LoggedCall, 'n' | 'at' | 'status'>): LoggedCall {
    const logged = { n: ++count, at: world.clock.iso(), ...entry, status: null }
    log.push(logged)
    return logged
  }

  async function readCall(request: FastifyRequest): Promise<Call> {
    const headers = request.headers as Headers
    const sent = request.body as Buffer | undefined
    const type = headers['content-type'] ?? ''
    let body: unknown
    const parts: Call['parts'] = {}
    if (sent?.length && type.startsWith('multipart/form-data')) {
      const reply = new Response(new Uint8Array(sent), { headers: { 'content-type': type } })
      const form = (await reply.formData()) as unknown as Iterable<[string, string | File]>
      const seen: Record<string, unknown> = {}
      for (const [name, part] of form) {
        if (typeof part === 'string') {
          parts[name] = seen[name] = part
        } else {
          parts[name] = { name: part.name, type: part.type, data: Buffer.from(await part.arrayBuffer()) }
          seen[name] = { name: part.name, type: part.type, size: part.size }
        }
      }
      body = seen
    } else if (sent?.length) {
      body = JSON.parse(sent.toString())
    }
    return {
      params: request.params as Record<string, string>,
      query: request.query as Record<string, string>,
      headers,
      body,
      parts,
      token: /^Bearer (.+)$/.exec(headers.authorization ?? '')?.[1],
      lang: headers['x-app-language'] === 'he' ? 'he' : 'en',
      zone: knownZone(headers['x-time-zone']),
      replyHeaders: {},
    }
  }

  async function handle(route: Route, call: Call): Promise<unknown> {
    const { settings, people, clock } = world
    if (route.access === 'outside' || route.access === 'page') return route.run(call as UserCall)
    if (settings.region_block) refuse('REGION_NOT_SUPPORTED', { country: settings.region_block })
    const version = call.headers['x-app-version']
    if (settings.min_supported && version && isOlder(version, settings.min_supported)) {
      refuse('app_update_required', { min_supported: settings.min_supported })
    }
    if (route.access === 'open') return route.run(call as UserCall)

    const signedIn = people.authenticate(call.token) ?? refuse('unauthorized')
    if (
      signedIn.user.terms_accepted !== settings.terms_version &&
      !route.on.startsWith('GET ') &&
      !BEFORE_TERMS.has(route.on)
    ) {
      refuse('terms_acceptance_required')
    }
    clock.settle()
    return route.run({ ...call, ...signedIn })
  }

  async function outcomeOf(route: Route, call: Call): Promise<Outcome> {
    try {
      const body = await handle(route, call)
      if (body instanceof FileReply) {
        return { status: 200, headers: { ...call.replyHeaders, 'Content-Type': body.type }, body: body.data }
      }
      return { status: body === undefined ? 204 : 200, headers: call.replyHeaders, body }
    } catch (error) {
      if (error instanceof Refusal) return { status: error.status, headers: {}, body: error.body }
      console.error(error)
      return { status: 500, headers: {}, body: { error: 'internal_error' } }
    }
  }

  /**
   * What has two lengths, and neither of them, reads as a failed connection in every browser, like one that breaks.
   * When it merely breaks, a browser quietly sends the same call again over a fresh connection, and no fault would
   * ever reach the app.
   */
  function cut(reply: FastifyReply): void {
    reply.hijack()
    reply.raw.socket?.end('HTTP/1.1 200 OK\r\nContent-Length: 98\r\nContent-Length: 99\r\n\r\n')
  }

  function stall(reply: FastifyReply, { status, body }: Outcome): void {
    const whole = Buffer.isBuffer(body) ? body : Buffer.from(JSON.stringify(body ?? null))
    const headers = { ...reply.getHeaders(), 'Content-Length': whole.length } as Record<
      string,
      string | number
    >
    reply.hijack()
    reply.raw.writeHead(status === 204 ? 200 : status, headers)
    reply.raw.write(whole.subarray(0, Math.floor(whole.length / 2)))
    stalled.add(reply)
    reply.raw.once('close', () => stalled.delete(reply))
  }

  async function answer(route: Route, request: FastifyRequest, reply: FastifyReply): Promise<unknown> {
    const begun = generation
    world.clock.settle()
    const path = request.url.split('?')[0]!.replace(API, '')
    const call = await readCall(request).catch(() => null)
    const { query, headers, body } = call ?? {
      query: {},
      headers: request.headers as Headers,
      body: String(request.body),
    }
    const user = (call?.token && world.people.claimsOf(call.token)?.sub) || null
    const logged = record({ user, on: route.on, path, query, headers, body: body ?? null })

    if (world.settings.down === 'cut') return cut(reply)
    if (world.settings.down) {
      logged.status = 503
      return reply.code(503).send({ error: 'service_unavailable' })
    }
    const fault = world.faults.take(route.on, `${request.method} ${path}`, user)
    if (fault?.delay_ms) await pause(fault.delay_ms)
    if (fault?.cut === 'before' || begun !== generation) return cut(reply)

    let outcome: Outcome
    if (fault?.reply) outcome = { headers: {}, body: undefined, ...fault.reply }
    else if (call) outcome = await outcomeOf(route, call)
    else outcome = { status: 400, headers: {}, body: { error: 'validation_error' } }
    if (fault?.add?.body) outcome.body = { ...(outcome.body as object | undefined), ...fault.add.body }
    if (fault?.cut === 'after') return cut(reply)

    logged.status = outcome.status
    reply
      .code(outcome.status === 204 && outcome.body !== undefined ? 200 : outcome.status)
      .header('x-request-id', String(logged.n))
      .headers({ ...outcome.headers, ...fault?.add?.headers })
    const isJson = outcome.body !== undefined && !reply.hasHeader('content-type')
    if (isJson) reply.type('application/json')
    if (fault?.cut === 'within') return stall(reply, outcome)
    return reply.send(isJson ? JSON.stringify(outcome.body) : outcome.body)
  }

  let showApp: ((request: FastifyRequest, reply: FastifyReply) => unknown) | undefined

  function register(access: Route['access'], on: string, run: Route['run']): void {
    const [method, path] = on.split(' ') as [string, string]
    const route = { access, run, on: `${method} ${path.replace(/:\w+/g, '*')}` }
    app.route({
      method,
      url: access === 'outside' || access === 'page' ? path : API + path,
      handler: (request, reply) => {
        const isApps = access === 'page' && showApp && !(request.query as Call['query']).lang
        return isApps ? showApp!(request, reply) : answer(route, request, reply)
      },
    })
  }

  return {
    /** `GET /chats/:id/mute`, for whoever is signed in. Giving nothing answers 204. */
    signedIn: (on: string, run: (call: UserCall) => unknown) => register('signedIn', on, run),
    /** A call without a session token. */
    open: (on: string, run: (call: Call) => unknown) => register('open', on, run),
    /** An address outside the prefix. */
    outside: (on: string, run: (call: Call) => unknown) => register('outside', on, run),
    /** A web page; the app may have a screen of the same path, which is opened without a language. */
    page: (path: string, run: (call: Call) => unknown) => register('page', `GET ${path}`, run),
    serveApp(show: NonNullable<typeof showApp>): void {
      showApp = show
    },
    unknown: (request: FastifyRequest, reply: FastifyReply) =>
      answer(
        {
          on: `${request.method} ${request.url.split('?')[0]!.replace(API, '')}`,
          access: 'outside',
          run: () => refuse('not_found'),
        },
        request,
        reply,
      ),
    record,
    calls: () => log,
  }
}

export type Http = ReturnType<typeof createHttp>
