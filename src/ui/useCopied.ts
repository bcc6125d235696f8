import { useEffect, useRef, useState } from 'react'
import { loadClipboard } from '../platform/clipboard'
import { actionFeedback } from './feedback'

const SHOWN_MS = 2000

/**
 * Copies a text and says so for a moment. `copy` is null where the device has no clipboard: show no button.
 * Pass `secret` for what must not show up in the system's preview.
 */
export function useCopied(): { copied: boolean; copy: ((text: string, secret?: boolean) => void) | null } {
  const clipboard = loadClipboard()
  const [copied, setCopied] = useState(false)
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)
  useEffect(() => () => clearTimeout(timer.current), [])
  if (!clipboard) return { copied: false, copy: null }
  return {
    copied,
    copy(text, secret) {
      clipboard.write(text, secret).then(
        () => {
          actionFeedback()
          setCopied(true)
          clearTimeout(timer.current)
          timer.current = setTimeout(() => setCopied(false), SHOWN_MS)
        },
        () => undefined, // refused by the system: nothing is claimed
      )
    },
  }
}
