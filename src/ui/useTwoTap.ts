import { useEffect, useRef, useState } from 'react'

const ASKED_MS = 4000
/** Sooner than anybody has read the question: the second half of a double tap. */
const READ_MS = 300

/** An action that wants a second press; the question lapses by itself. */
export function useTwoTap(action: () => void, askedMs = ASKED_MS): { asked: boolean; press(): void } {
  const [asked, setAsked] = useState(false)
  const askedAt = useRef(0)
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)
  useEffect(() => () => clearTimeout(timer.current), [])
  return {
    asked,
    press() {
      const now = performance.now()
      if (asked && now - askedAt.current < READ_MS) return
      askedAt.current = now
      clearTimeout(timer.current)
      setAsked(!asked)
      if (asked) action()
      else timer.current = setTimeout(() => setAsked(false), askedMs)
    },
  }
}
