import { useEffect, useState } from 'react'
import { loadNetwork } from '../../platform/network'
import type { RemoteSource } from '../../platform/remote'
import { chatMediaSource } from '../../services/media'
import type { Id, Iso } from '../../services/records/common'

/** Null while the address is on its way. */
export type MediaSourceState = RemoteSource | 'failed' | null

export interface MediaAddress {
  roomId: Id
  messageId: Id
  /** When it was replaced: another one is another file. */
  version?: Iso | null
}

/** Where the file of a message is. `failed` is for the view that can't load it. */
export function useMediaSource({ roomId, messageId, version }: MediaAddress, poster = false) {
  const [source, setSource] = useState<MediaSourceState>(null)
  const [attempt, setAttempt] = useState(0)
  const hasFailed = source === 'failed'
  useEffect(() => {
    if (!hasFailed) return
    return loadNetwork()?.onChange(({ connected }) => {
      if (connected) setAttempt(count => count + 1)
    })
  }, [hasFailed])

  // biome-ignore lint/correctness/useExhaustiveDependencies: another attempt asks for the same file
  useEffect(() => {
    let isHere = true
    setSource(null)
    chatMediaSource(roomId, messageId, poster, version).then(
      found => isHere && setSource(found),
      () => isHere && setSource('failed'),
    )
    return () => {
      isHere = false
    }
  }, [roomId, messageId, poster, version, attempt])
  return { source, failed: () => setSource('failed') }
}
