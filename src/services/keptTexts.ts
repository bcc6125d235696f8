import { onAppState } from '../platform/appState'
import { storage } from '../platform/storage'
import { onSignOut } from './resets'

/** After the last change: one letter more isn't worth a write. */
const REST_MS = 500

interface Waiting {
  text: string | null
  write(): void
  timer: ReturnType<typeof setTimeout>
}
const waiting = new Map<string, Waiting>()
onSignOut(() => {
  for (const { timer } of waiting.values()) clearTimeout(timer)
  waiting.clear()
})
onAppState(state => {
  if (state !== 'active') for (const { write } of [...waiting.values()]) write() // timers stand still from here on
})

/**
 * For what its user has begun and not sent: the system may end an app that is put away, and some settings start it anew.
 * Null forgets it.
 */
export function keepText(key: string, text: string | null): void {
  clearTimeout(waiting.get(key)?.timer)
  const write = () => {
    clearTimeout(waiting.get(key)?.timer)
    waiting.delete(key)
    // a full storage keeps nobody from writing on
    void (text ? storage.set(key, text) : storage.remove(key)).catch(() => undefined)
  }
  waiting.set(key, { text, write, timer: setTimeout(write, REST_MS) })
}

export async function keptText(key: string): Promise<string | null> {
  return waiting.has(key) ? waiting.get(key)!.text : storage.get(key).catch(() => null)
}
