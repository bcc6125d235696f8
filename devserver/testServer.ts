import type { SignInReply } from '../src/services/records/account'
import { type RunningServer, startServer } from './server.ts'

export interface Reply {
  status: number
  // biome-ignore lint/suspicious/noExplicitAny: each test knows what it asked for
  body: any
}

export interface Client {
  /** The control door: `POST /reset`. */
  door<T = Reply['body']>(call: string, body?: unknown): Promise<T>
  /** A call of the app, signed in with a token or not. */
  call(call: string, body?: unknown, token?: string, headers?: Record<string, string>): Promise<Reply>
  signIn(user: string): Promise<SignInReply>
}
export type TestServer = RunningServer & Client

export async function testServer(): Promise<TestServer> {
  const running = await startServer({ port: 0 })
  return { ...running, ...clientOf(running.url) }
}

/** What tests ask of a running server. */
export function clientOf(url: string): Client {
  async function send(prefix: string, call: string, body: unknown, headers: Record<string, string>) {
    const [method, path] = call.split(' ') as [string, string]
    const isForm = body instanceof FormData
    const reply = await fetch(url + prefix + path, {
      method,
      headers: body === undefined || isForm ? headers : { 'Content-Type': 'application/json', ...headers },
      body: body === undefined || isForm ? body : JSON.stringify(body),
    })
    const text = await reply.text()
    const isJson = reply.headers.get('content-type')?.includes('json')
    return { status: reply.status, body: text && isJson ? JSON.parse(text) : text || null }
  }

  async function door(call: string, body?: unknown) {
    const reply = await send('/__dev', call, body, {})
    if (reply.status >= 300) throw new Error(`${call}: ${reply.status} ${JSON.stringify(reply.body)}`)
    return reply.body
  }

  return {
    door,
    call: (call, body, token, headers = {}) =>
      send('/api/v1', call, body, token ? { Authorization: `Bearer ${token}`, ...headers } : headers),
    signIn: user => door('POST /sign-in', { user }),
  }
}
