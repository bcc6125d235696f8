import { useEffect, useRef, useState } from 'react'

const ASKED_MS = 4000

/** An action that wants a second press; the question lapses by itself. */
export function useTwoTap(action: () => void, askedMs = ASKED_MS): { asked: boolean; press(): void } {
  const [asked, setAsked] = useState(false)
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)
  useEffect(() => () => clearTimeout(timer.current), [])
  return {
    asked,
    press() {
      clearTimeout(timer.current)
      setAsked(!asked)
      if (asked) action()
      else timer.current = setTimeout(() => setAsked(false), askedMs)
    },
  }
}
