import type { Href } from 'expo-router'
import type { Broadcast } from '../../services/records/app'

/** The only screens that a message from outside may open. */
export const APP_SCREENS = [
  '/',
  '/activities',
  '/create',
  '/friends',
  '/buddies',
  '/settings',
  '/settings/notifications',
  '/settings/about',
] as const satisfies Href[]

export type BroadcastAction = Broadcast['buttons'][number]['action']
export type ButtonStep =
  { kind: 'screen'; screen: (typeof APP_SCREENS)[number] } | { kind: 'url'; url: string } | { kind: 'close' }

function safeUrl(text: string): string | null {
  try {
    const { protocol, username, password, href } = new URL(text)
    return protocol === 'https:' && !username && !password ? href : null
  } catch {
    return null
  }
}

export function buttonStep(action: BroadcastAction): ButtonStep {
  if (action.kind === 'open_screen') {
    const screen = APP_SCREENS.find(known => known === action.screen)
    if (screen) return { kind: 'screen', screen }
  }
  if (action.kind === 'open_url') {
    const url = safeUrl(action.url)
    if (url) return { kind: 'url', url }
  }
  return { kind: 'close' }
}

export const isCurrent = (broadcast: Broadcast, now: number) => Date.parse(broadcast.ends_at) > now

export function unseen(broadcasts: readonly Broadcast[], seen: readonly string[], now: number): Broadcast[] {
  return broadcasts.filter(broadcast => !seen.includes(broadcast.id) && isCurrent(broadcast, now))
}

/** Critical ones first, then in the order in which they began. */
function inOrder(a: Broadcast, b: Broadcast): number {
  const urgency = Number(b.severity === 'critical') - Number(a.severity === 'critical')
  if (urgency) return urgency
  if (a.starts_at === b.starts_at) return 0
  return a.starts_at < b.starts_at ? -1 : 1
}

/** Those that waited already stay in front. */
export function withArrivals(queue: readonly Broadcast[], arrivals: readonly Broadcast[]): Broadcast[] {
  const waiting = new Set(queue.map(({ id }) => id))
  return [...queue, ...arrivals.filter(({ id }) => !waiting.has(id)).sort(inOrder)]
}
