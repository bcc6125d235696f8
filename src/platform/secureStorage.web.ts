import { isDevelopment } from './build'
import { SECURE_PREFIX } from './securePrefix'

// a page that is offered to users must never come to keep their sessions in the clear
if (!isDevelopment) throw new Error('The browser has no secure storage: this build runs on phones only.')

export async function getSecureItem(key: string): Promise<string | null> {
  return localStorage.getItem(nameOf(key))
}

export async function setSecureItem(key: string, value: string): Promise<void> {
  localStorage.setItem(nameOf(key), value)
}

export async function deleteSecureItem(key: string): Promise<void> {
  localStorage.removeItem(nameOf(key))
}

/** As strict as the phone, which would otherwise be the first to refuse a key. */
function nameOf(key: string): string {
  if (!/^[\w.-]+$/.test(key)) throw new Error(`"${key}" can't be the key of a secure item`)
  return SECURE_PREFIX + key
}
