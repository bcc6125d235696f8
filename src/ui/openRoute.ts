import type { Href, useRouter } from 'expo-router'

/** The first tab: "/" alone may also mean the welcome screen, which a signed-in user can't open. */
export const HOME: Href = '/(tabs)'

const TABS = new Set<string>([HOME, '/activities', '/create', '/friends', '/buddies'])

type Router = Pick<ReturnType<typeof useRouter>, 'dismissTo' | 'navigate'>

/**
 * Leads a signed-in user to a screen that may be anywhere. The tabs are there once: a plain navigation from a
 * screen above them would build a second set, with every window that opens by itself.
 */
export function openRoute(router: Router, route: Href): void {
  const target = route === '/' ? HOME : route
  const path = typeof target === 'string' ? target.replace(/[?#].*$/s, '') : target.pathname
  if (TABS.has(path)) router.dismissTo(target)
  else router.navigate(target)
}
