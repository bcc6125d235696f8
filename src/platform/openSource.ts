import type { Stop } from './once'
import type { RemoteSource } from './remote'

/**
 * An address for the browser's own elements, which send no headers: what needs some is fetched first and
 * stands in memory until the returned function frees it. After that neither callback is called.
 */
export function openSource(
  { uri, headers }: RemoteSource,
  ready: (address: string) => void,
  failed: (message: string) => void,
): Stop {
  if (!headers || Object.keys(headers).length === 0) {
    ready(uri)
    return () => undefined
  }
  const stopped = new AbortController()
  let address: string | undefined
  fetch(uri, { headers, signal: stopped.signal, cache: 'no-store' })
    .then(async reply => {
      if (!reply.ok) throw new Error(`status ${reply.status}`)
      const content = await reply.blob()
      if (stopped.signal.aborted) return
      address = URL.createObjectURL(content)
      ready(address)
    })
    .catch((error: Error) => {
      if (!stopped.signal.aborted) failed(error.message)
    })
  return () => {
    stopped.abort()
    if (address) URL.revokeObjectURL(address)
  }
}
