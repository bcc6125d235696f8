import { loadFileSystem } from '../platform/files'
import { loadVideoTrim } from '../platform/ownModules'
import type { Id } from '../services/records/common'
import { onSignOut } from '../services/resets'
import { KEPT_MS, needsFiles } from './session/outbox'

/** Deletes what photos, videos, recordings and sharing have left on the phone, when it is older than that; 0: all. */
export function sweepMediaCache(maxAgeMs: number): void {
  try {
    loadFileSystem()?.sweepMedia(maxAgeMs)
  } catch {} // the next one takes what is left
  loadVideoTrim()
    ?.sweep?.(maxAgeMs)
    .catch(() => undefined)
}

/** What earlier runs of the app have left, unless something of it still waits in a chat to be sent. */
export async function sweepOldMedia(userId: Id | undefined): Promise<void> {
  if (!userId || !(await needsFiles(userId))) sweepMediaCache(KEPT_MS)
}

onSignOut(() => sweepMediaCache(0), 'mediaCache')
