import { HOOK_PREFIX } from './hook'
import { SECURE_PREFIX } from './securePrefix'
import type { KeyValueStore } from './storage'

const isPlain = (key: string) => !key.startsWith(SECURE_PREFIX) && !key.startsWith(HOOK_PREFIX)

export const storage: KeyValueStore = {
  get: async key => localStorage.getItem(key),
  set: async (key, value) => localStorage.setItem(key, value),
  remove: async key => localStorage.removeItem(key),
  async setMany(pairs) {
    for (const [key, value] of pairs) localStorage.setItem(key, value)
  },
  async removeMany(keys) {
    for (const key of keys) localStorage.removeItem(key)
  },
  keys: async () => Object.keys(localStorage).filter(isPlain),
}
