import { type SetStateAction, useCallback, useEffect, useRef, useState } from 'react'
import { keepText, keptText } from '../services/keptTexts'
import { containsSecret } from '../services/redact'

/** The text of a field, as its user has left it: also when the app has ended since. */
export function useKeptText(key: string) {
  const [text, setText] = useState('')
  const latest = useRef<string | null>(null) // null: neither read nor written yet

  const change = useCallback(
    (next: SetStateAction<string>) => {
      const now = typeof next === 'function' ? next(latest.current ?? '') : next
      latest.current = now
      setText(now)
      keepText(key, containsSecret(now) ? null : now) // also once the screen is gone, when what was sent is done with
    },
    [key],
  )
  useEffect(() => {
    let here = true
    void keptText(key).then(kept => {
      if (here && kept && latest.current === null) change(kept)
    })
    return () => {
      here = false
    }
  }, [key, change])
  return [text, change] as const
}
