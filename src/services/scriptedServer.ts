import { vi } from 'vitest'
import { type HttpReply, type HttpRequest, send } from '../platform/http'

/** What a server of a unit test answers; a thrown error is a reply that never came. */
export type Answers = (request: HttpRequest) => Promise<HttpReply> | HttpReply

export function reply(status: number, body?: unknown, headers: Record<string, string> = {}): HttpReply {
  return {
    status,
    text: body === undefined ? '' : JSON.stringify(body),
    header: name => headers[name] ?? null,
  }
}

/** For tests that replace `send` of platform/http. Gives the requests as they come. */
export function serve(answers: Answers): HttpRequest[] {
  const requests: HttpRequest[] = []
  vi.mocked(send).mockImplementation(async request => {
    requests.push(request)
    return answers(request)
  })
  return requests
}

/** A reply that the test holds back. */
export function heldReply(): { promise: Promise<HttpReply>; arrive: (reply: HttpReply) => void } {
  let arrive: (reply: HttpReply) => void = () => undefined
  const promise = new Promise<HttpReply>(resolve => {
    arrive = resolve
  })
  return { promise, arrive }
}

export const isRefresh = (request: HttpRequest) => request.url.endsWith('/auth/refresh')
export const tokenOf = (request: HttpRequest) => request.headers.Authorization?.replace('Bearer ', '')
