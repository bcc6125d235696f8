import { useEffect } from 'react'
import { loadScreenCapture } from '../platform/screenCapture'

/** Keeps a code or a secret out of screenshots and recordings while its screen is there. */
export function useNoScreenCapture(
  key: 'mfa' | 'verify' | 'step-up' | 'phone-verify' | 'two-step',
  enabled = true,
): void {
  useEffect(() => {
    const capture = enabled ? loadScreenCapture() : null
    if (!capture) return
    capture.block(key).catch(() => undefined)
    return () => {
      capture.release(key).catch(() => undefined)
    }
  }, [key, enabled])
}

/** Calls back on each screenshot, on phones that tell of them, until the function it gives is called. */
export function watchScreenshots(taken: () => void): () => void {
  try {
    return loadScreenCapture()?.onScreenshot(() => taken()) ?? (() => undefined)
  } catch {
    return () => undefined
  }
}
