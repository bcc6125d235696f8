import { log } from './log'
import { sanitizeText } from './redact'

/** Those that must run in this order. The media cache goes last, when nothing uses its files any more. */
const FIRST = [
  'ownGender',
  'focusMode',
  'appConfig',
  'unreadChats',
  'myWishes',
  'safetyTips',
  'contactSuggestions',
  'activityLimits',
] as const

export type ResetPlace = (typeof FIRST)[number] | 'mediaCache'

const placed = new Map<ResetPlace, () => void>()
const others = new Set<() => void>()

/** Whatever holds something of the user's in memory hands in here how to forget it. */
export function onSignOut(reset: () => void, place?: ResetPlace): void {
  if (place) placed.set(place, reset)
  else others.add(reset)
}

export function runResets(): void {
  const order = [...FIRST.map(place => placed.get(place)), ...others, placed.get('mediaCache')]
  for (const reset of order) {
    try {
      reset?.()
    } catch (error) {
      // the next one still has to forget its part of the account
      log('app').error('a reset failed at sign-out', { message: sanitizeText(String(error)) })
    }
  }
}
