import { useEffect, useLayoutEffect, useRef, useState } from 'react'
import type { ViewStyle } from 'react-native'
import { READ_MS } from './useTwoTap'

const UNTOUCHABLE: ViewStyle = { pointerEvents: 'none' }

/**
 * For rows that go when they are pressed: the next one moves up below the finger, and the second half of a double tap
 * isn't meant for it. The style makes them untouchable for that moment.
 */
export function useRowsMoved(ids: readonly string[]): ViewStyle | undefined {
  const [goneAt, setGoneAt] = useState<number | null>(null)
  const before = useRef(ids)
  useLayoutEffect(() => {
    if (before.current.some(id => !ids.includes(id))) setGoneAt(performance.now())
    before.current = ids
  })
  useEffect(() => {
    if (goneAt === null) return
    const timer = setTimeout(() => setGoneAt(null), READ_MS)
    return () => clearTimeout(timer)
  }, [goneAt])
  return goneAt === null ? undefined : UNTOUCHABLE
}
