import { storage } from '../platform/storage'
import { parseJson } from '../services/parseJson'

/**
 * Where the user was before a change of language: the app may restart for it, or builds its screens anew,
 * and the tabs then open that screen again.
 */
const STORAGE_KEY = 'mevra.returnAfterReload'
export const RETURN_MAX_AGE_MS = 120_000
export const RETURN_ROUTES: ReadonlySet<string> = new Set(['/settings'])

let armed: string | null = null
let handled: Promise<void> | null = null
let finish: (() => void) | null = null

export async function rememberReturnRoute(route: string): Promise<void> {
  await storage.set(STORAGE_KEY, JSON.stringify({ route, at: Date.now() })).catch(() => undefined)
}

export async function forgetReturnRoute(): Promise<void> {
  await storage.remove(STORAGE_KEY).catch(() => undefined)
}

export function returnRoute(record: unknown, now: number): string | null {
  if (!record || typeof record !== 'object') return null
  const { route, at } = record as { route?: unknown; at?: unknown }
  if (typeof route !== 'string' || typeof at !== 'number' || !RETURN_ROUTES.has(route)) return null
  const age = now - at
  return age >= 0 && age <= RETURN_MAX_AGE_MS ? route : null
}

export async function takeReturnRoute(now = Date.now()): Promise<string | null> {
  const record = parseJson(await storage.get(STORAGE_KEY).catch(() => null))
  if (record) await forgetReturnRoute()
  return returnRoute(record, now)
}

/** At the start; true when a screen is to be opened again, so that the splash can wait for it. */
export async function loadReturnRoute(now = Date.now()): Promise<boolean> {
  armed = await takeReturnRoute(now)
  if (!armed) return false
  handled = new Promise(resolve => {
    finish = resolve
  })
  return true
}

export function armReturnRoute(route: string): void {
  armed = route
}

export function disarmReturnRoute(): void {
  armed = null
}

export function consumeReturnRoute(): string | null {
  const route = armed
  armed = null
  return route
}

export function markReturnHandled(): void {
  finish?.()
  finish = null
}

export async function whenReturnHandled(ms: number): Promise<void> {
  if (!handled) return
  let timer: ReturnType<typeof setTimeout> | undefined
  await Promise.race([
    handled,
    new Promise<void>(resolve => {
      timer = setTimeout(resolve, ms)
    }),
  ])
  clearTimeout(timer)
}
