import { onAppState } from '../platform/appState'
import { storage } from '../platform/storage'
import { onSignOut } from './resets'

/** After the last change: one letter more isn't worth a write. */
const REST_MS = 500

const unwritten = new Map<string, string>()
let timer: ReturnType<typeof setTimeout> | undefined
onSignOut(() => unwritten.clear())

const ignore = () => undefined // a full storage keeps nobody from writing on

function write(): void {
  for (const [key, text] of unwritten) storage.set(key, text).catch(ignore)
  unwritten.clear()
}
onAppState(state => {
  if (state !== 'active') write() // timers stand still from here on
})

/**
 * For what its user has begun and not sent: the system may end an app that is put away, and some settings start it anew.
 * Null forgets it.
 */
export function keepText(key: string, text: string | null): void {
  clearTimeout(timer)
  timer = setTimeout(write, REST_MS)
  if (text) {
    unwritten.set(key, text)
  } else {
    unwritten.delete(key)
    storage.remove(key).catch(ignore) // at once: what was sent must not come back, however soon the app ends
  }
}

export async function keptText(key: string): Promise<string | null> {
  return unwritten.get(key) ?? storage.get(key).catch(() => null)
}
