import { appendFile } from './httpFile'

/** `uri` is a local address; see `files`. */
export interface LocalFile {
  uri: string
  name: string
  type?: string
}
export type FormPart = [name: string, value: string | LocalFile]

export interface HttpRequest {
  url: string
  method: 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE'
  headers: Record<string, string>
  /** Form parts go out in their order, with a content type of their own: set none in `headers`. */
  body?: string | FormPart[]
  /** From the first byte sent to the last one received. */
  timeoutMs?: number
  signal?: AbortSignal
}
export interface HttpReply {
  status: number
  header(name: string): string | null
  text: string
}

export type Reason = 'timeout' | 'aborted' | 'network'

export class HttpFailure extends Error {
  override name = 'HttpFailure'
  readonly reason: Reason

  constructor(reason: Reason, message: string) {
    super(message)
    this.reason = reason
  }
}

/**
 * Any status is a reply; only a missing reply rejects, with HttpFailure. Not `fetch`: the phone's can't send a
 * file without reading it into memory first.
 */
export function send({ url, method, headers, body, timeoutMs, signal }: HttpRequest): Promise<HttpReply> {
  const xhr = new XMLHttpRequest()
  return new Promise<HttpReply>((resolve, reject) => {
    const fail = (reason: Reason, message: string = reason) => reject(new HttpFailure(reason, message))
    if (signal?.aborted) return fail('aborted')

    xhr.onload = () =>
      resolve({ status: xhr.status, header: name => xhr.getResponseHeader(name), text: xhr.responseText })
    // the phone puts the system's reason where the reply's text would be; a browser never tells
    xhr.onerror = () => fail('network', xhr.responseText || 'network error')
    xhr.ontimeout = () => fail('timeout')
    try {
      xhr.open(method, url)
      xhr.withCredentials = false // no cookies; the phone's default is true
      for (const [name, value] of Object.entries(headers)) xhr.setRequestHeader(name, value)
      xhr.send(Array.isArray(body) ? formOf(body) : body)
    } catch (error) {
      return fail('network', String(error))
    }

    const giveUp = (reason: Reason) => {
      fail(reason)
      xhr.abort()
    }
    const abort = () => giveUp('aborted')
    const timer = timeoutMs === undefined ? undefined : setTimeout(() => giveUp('timeout'), timeoutMs)
    signal?.addEventListener('abort', abort)
    xhr.onloadend = () => {
      clearTimeout(timer)
      signal?.removeEventListener('abort', abort)
    }
  })
}

function formOf(parts: FormPart[]): FormData {
  const form = new FormData()
  for (const [name, value] of parts) {
    if (typeof value === 'string') form.append(name, value)
    else appendFile(form, name, value)
  }
  return form
}
