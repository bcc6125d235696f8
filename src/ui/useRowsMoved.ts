import { useEffect, useLayoutEffect, useRef, useState } from 'react'
import type { ViewStyle } from 'react-native'
import { READ_MS } from './useTwoTap'

const UNTOUCHABLE: ViewStyle = { pointerEvents: 'none' }

/**
 * For rows that others may take the place of: one that is pressed goes, and the second half of a double tap would fall
 * on the next, or a new one comes above them just as somebody presses. The style makes them untouchable for that moment.
 */
export function useRowsMoved(ids: readonly string[]): ViewStyle | undefined {
  const [movedAt, setMovedAt] = useState<number | null>(null)
  const before = useRef(ids)
  useLayoutEffect(() => {
    // also the first or the last that comes: it lies where something else was
    if (String(ids) !== String(before.current)) setMovedAt(performance.now())
    before.current = ids
  })
  useEffect(() => {
    if (movedAt === null) return
    const timer = setTimeout(() => setMovedAt(null), READ_MS)
    return () => clearTimeout(timer)
  }, [movedAt])
  return movedAt === null ? undefined : UNTOUCHABLE
}
