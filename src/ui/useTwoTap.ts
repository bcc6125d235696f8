import { useEffect, useRef, useState } from 'react'
import { messageDuration, useAccessibility } from './accessibility'

const ASKED_MS = 5000
/** Sooner than anybody has read the question: the second half of a double tap. */
export const READ_MS = 300

export interface TwoTapOptions {
  /** Whether the question goes away by itself when nobody answers it. */
  lapses?: boolean
}

/** Actions that want a second press. One question at a time. */
export function useTwoTaps<Target>({ lapses = true }: TwoTapOptions = {}): {
  asked: Target | null
  press(target: Target, action: () => void): void
  /** Takes the question back. */
  cancel(): void
} {
  const [asked, setAsked] = useState<Target | null>(null)
  const askedAt = useRef(0)
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)
  const { screenReader } = useAccessibility().effective
  useEffect(() => () => clearTimeout(timer.current), [])

  const show = (target: Target | null) => {
    clearTimeout(timer.current)
    setAsked(target)
    if (target === null || !lapses) return
    timer.current = setTimeout(() => setAsked(null), messageDuration(ASKED_MS, screenReader))
  }
  return {
    asked,
    press(target, action) {
      const now = performance.now()
      const isSecond = asked === target
      if (isSecond && now - askedAt.current < READ_MS) return
      askedAt.current = now
      show(isSecond ? null : target)
      if (isSecond) action()
    },
    cancel: () => show(null),
  }
}

export function useTwoTap(
  action: () => void,
  options?: TwoTapOptions,
): { asked: boolean; press(): void; cancel(): void } {
  const { asked, press, cancel } = useTwoTaps<true>(options)
  return { asked: asked === true, press: () => press(true, action), cancel }
}
