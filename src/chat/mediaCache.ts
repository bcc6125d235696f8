import { loadFileSystem } from '../platform/files'
import { loadVideoTrim } from '../platform/ownModules'
import { onSignOut } from '../services/resets'

/** Deletes what photos, videos, recordings and sharing have left on the phone, when it is older than that; 0: all. */
export function sweepMediaCache(maxAgeMs: number): void {
  try {
    loadFileSystem()?.sweepMedia(maxAgeMs)
  } catch {} // the next one takes what is left
  loadVideoTrim()
    ?.sweep?.(maxAgeMs)
    .catch(() => undefined)
}
onSignOut(() => sweepMediaCache(0), 'mediaCache')
