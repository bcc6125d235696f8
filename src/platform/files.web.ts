import { blobAt, dropBlob, dropBlobs, keepBlob } from './blobs'
import { checkedName } from './fileName'
import type { CacheFiles } from './files'
import { lacks } from './hook'
import { once } from './once'

/** A "directory" in memory: it is empty again after a reload, as the phone's cache may be at any time. */
export const loadFileSystem = once<CacheFiles>(() => {
  if (lacks('files')) return null
  const named = new Map<string, string>()

  function put(name: string, content: Blob): string {
    const old = named.get(checkedName(name))
    if (old) dropBlob(old)
    const uri = keepBlob(content)
    named.set(name, uri)
    return uri
  }

  function remove(uri: string): void {
    for (const [name, address] of named) if (address === uri) named.delete(name)
    dropBlob(uri)
  }

  return {
    uriOf: name => named.get(checkedName(name)) ?? `missing:${name}`,
    list: () => [...named].map(([name, uri]) => ({ name, uri })),
    size: uri => blobAt(uri)?.size ?? null,
    remove,
    move(uri, name) {
      const content = blobAt(uri)
      if (!content) throw new Error('there is no such file')
      remove(uri)
      return put(name, content)
    },
    async download(url, headers, name) {
      checkedName(name)
      const reply = await fetch(url, { headers })
      if (!reply.ok) throw new Error(`status ${reply.status}`)
      return put(name, await reply.blob())
    },
    sweepMedia(olderThanMs) {
      if (olderThanMs > 0) return // a page that was left has left nothing behind
      named.clear()
      dropBlobs()
    },
  }
})
