/*
 * Answers small questions about the server and the app from the world's settings: a health probe,
 * a version check, switches, current broadcasts and the times in the caller's token. The handlers
 * read fields of one shared settings object at each call, so a field changed there shows in the
 * next reply.
 */
import { isOlder } from '../core/http.ts'
import { read, text } from '../core/input.ts'
import { refuse } from '../core/refusal.ts'
import type { World } from '../world'

/** What the app asks about itself and its server, mostly while it starts. */
export function appCalls(world: World): void {
  const { http, settings, clock, people } = world

  http.outside('GET /health', () => ({ status: 'ok' }))

  http.open('GET /app/version', ({ query }) => ({
    update_required: !!settings.min_supported && isOlder(query.version ?? '0', settings.min_supported),
    min_supported: settings.min_supported,
  }))
  http.open('GET /app/config', () => ({ lab_link_visible: settings.lab_link_visible }))
  http.open('GET /geo/status', () => ({ supported: true }))
  // Called only for its check of the body; void drops the result, so the handler itself returns
  // nothing.
  http.open('POST /telemetry', ({ body }) => void read(body, { event: text(1, 100) }))

  http.signedIn('GET /users/me/app-config', () => settings.app_config)
  http.signedIn('GET /app/holiday', () => ({ holiday: settings.holiday }))
  http.signedIn('GET /broadcasts/active', () => {
    const now = clock.iso()
    // ISO times compare as text. The end is exclusive: a broadcast from 10:00 to 11:00 shows at
    // 10:00 and is gone at 11:00.
    return { broadcasts: settings.broadcasts.filter(one => one.starts_at <= now && now < one.ends_at) }
  })

  http.signedIn('GET /app/server-info', ({ token, replyHeaders }) => {
    if (!settings.server_info) refuse('not_found')
    const { iat, exp } = people.claimsOf(token!)!
    // Token claims count seconds, Date counts milliseconds.
    const time = (seconds: number) => new Date(seconds * 1000).toISOString()
    replyHeaders['x-mevra-side'] = 'live'
    return {
      server: 'local',
      build: null,
      token: { signed_with: 'current', issued_at: time(iat), expires_at: time(exp) },
      keys: { current: 'local-1', previous: null, next: null },
    }
  })
}
