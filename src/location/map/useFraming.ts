import { useEffect, useRef } from 'react'

const FIT_MS = 300

/**
 * Frames a map once it is ready, at once, and again with each other `framing`, in a movement. Whatever else changes
 * leaves the map where the user has moved it.
 */
export function useFraming(framing: string, isReady: boolean, frame: (durationMs: number) => void): void {
  const framed = useRef<string | null>(null)
  useEffect(() => {
    if (!isReady || framed.current === framing) return
    frame(framed.current === null ? 0 : FIT_MS)
    framed.current = framing
  })
}
