import { useEffect, useRef, useState } from 'react'

const ASKED_MS = 5000
/** Sooner than anybody has read the question: the second half of a double tap. */
const READ_MS = 300

/** Actions that want a second press. One question at a time, and it lapses by itself. */
export function useTwoTaps<Target>(): {
  asked: Target | null
  press(target: Target, action: () => void): void
} {
  const [asked, setAsked] = useState<Target | null>(null)
  const askedAt = useRef(0)
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)
  useEffect(() => () => clearTimeout(timer.current), [])
  return {
    asked,
    press(target, action) {
      const now = performance.now()
      const isSecond = asked === target
      if (isSecond && now - askedAt.current < READ_MS) return
      clearTimeout(timer.current)
      askedAt.current = now
      setAsked(isSecond ? null : target)
      if (isSecond) action()
      else timer.current = setTimeout(() => setAsked(null), ASKED_MS)
    },
  }
}

export function useTwoTap(action: () => void): { asked: boolean; press(): void } {
  const { asked, press } = useTwoTaps<true>()
  return { asked: asked === true, press: () => press(true, action) }
}
