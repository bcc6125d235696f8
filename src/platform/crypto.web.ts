import { lacks } from './hook'
import { once } from './once'

export function randomBytes(count: number): Uint8Array {
  return crypto.getRandomValues(new Uint8Array(count))
}

export function randomUuid(): string {
  return crypto.randomUUID()
}

export const loadDigest = once<(text: string) => Promise<string>>(() => {
  if (lacks('digest')) return null
  return async text => {
    const digest = await crypto.subtle.digest('SHA-256', new TextEncoder().encode(text))
    return Array.from(new Uint8Array(digest), byte => byte.toString(16).padStart(2, '0')).join('')
  }
})
