import type { Href } from 'expo-router'

/** The path that a route stands for, its `[id]` filled in. */
export function hrefToString(route: Href): string {
  if (typeof route === 'string') return route
  const { pathname, params } = Object(route) as { pathname?: unknown; params?: Record<string, unknown> }
  if (typeof pathname !== 'string') return '/'
  return pathname.replace(/\[([a-z_]+)\]/gi, (_, name: string) =>
    encodeURIComponent(String(params?.[name] ?? '')),
  )
}
