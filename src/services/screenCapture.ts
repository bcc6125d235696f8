import { useEffect, useState } from 'react'
import { loadScreenCapture } from '../platform/screenCapture'

/**
 * Keeps a code or a secret out of screenshots and recordings while its screen is there. Answers whether it does: a
 * window of its own is to open only then, since the phone looks at this once, as a window opens.
 */
export function useNoScreenCapture(
  key: 'mfa' | 'verify' | 'step-up' | 'phone-verify' | 'two-step' | 'app-lock',
  enabled = true,
): boolean {
  const [inForce, setInForce] = useState(false)
  const capture = enabled ? loadScreenCapture() : null
  useEffect(() => {
    if (!capture) return
    let here = true
    const settled = () => {
      if (here) setInForce(true) // also when the phone can't: the window still has to open
    }
    capture.block(key).then(settled, settled)
    return () => {
      here = false
      setInForce(false)
      capture.release(key).catch(() => undefined)
    }
  }, [key, capture])
  return inForce || !capture
}

/** Calls back on each screenshot, on phones that tell of them, until the function it gives is called. */
export function watchScreenshots(taken: () => void): () => void {
  try {
    return loadScreenCapture()?.onScreenshot(() => taken()) ?? (() => undefined)
  } catch {
    return () => undefined
  }
}
