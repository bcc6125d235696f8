import { useEffect, useState } from 'react'
import type { RemoteSource } from '../../platform/remote'
import { chatMediaSource } from '../../services/media'
import type { Id, Iso } from '../../services/records/common'
import { onComeback } from '../../ui/comeback'

/** On a bad line a file may get lost though the phone stays connected. Each further try waits twice as long. */
const RETRY_MS = 4000

/** Null while the address is on its way. */
export type MediaSourceState = RemoteSource | 'failed' | null

export interface MediaAddress {
  roomId: Id
  messageId: Id
  /** When it was replaced: another one is another file. */
  version?: Iso | null
}

/** Where the file of a message is. `failed` is for the view that can't load it; it gets so many further tries. */
export function useMediaSource({ roomId, messageId, version }: MediaAddress, poster = false, retries = 4) {
  const [source, setSource] = useState<MediaSourceState>(null)
  const [attempt, setAttempt] = useState(0)
  const hasFailed = source === 'failed'
  useEffect(() => {
    if (!hasFailed) return
    const again = () => setAttempt(attempt + 1)
    const timer = attempt < retries ? setTimeout(again, RETRY_MS * 2 ** attempt) : undefined
    const stop = onComeback(again)
    return () => {
      clearTimeout(timer)
      stop()
    }
  }, [hasFailed, attempt, retries])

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
