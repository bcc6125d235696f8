import { randomBytes } from 'node:crypto'
import type { DataExportStatus, DeviceSession } from '../../src/services/records/account'
import type { Id } from '../../src/services/records/common'
import { read, text } from '../core/input.ts'
import { refuse } from '../core/refusal.ts'
import type { World } from '../world'
import { maskEmail } from './secondFactor.ts'

const DAY_MS = 86_400_000
const DELETION_DAYS = 7
const EXPORT_MINUTES = 10
const PASSWORD_DAYS = 7

export function accountCalls(world: World): void {
  const { http, people, clock, settings } = world
  const exports = world.keep(new Map<Id, NonNullable<DataExportStatus['request']>>())

  http.open('POST /auth/refresh', ({ body, headers }) =>
    people.refresh(read(body, { refresh_token: text(1, 200) }).refresh_token, headers),
  )
  http.signedIn('POST /users/me/push-token', ({ body, session }) => {
    session.push_token = read(body, { push_token: text(1, 4096) }).push_token
    return { push_enabled: true }
  })
  http.signedIn('DELETE /users/me/push-token', ({ session }) => {
    session.push_token = null
  })
  http.signedIn('POST /users/me/logout', ({ session }) => people.endSession(session))

  http.signedIn('DELETE /users/me', ({ user, session, body }) => {
    if ((body as { confirm?: string } | null)?.confirm !== 'DELETE_MY_ACCOUNT')
      refuse('confirmation_required')
    world.stepUp.require(user, session)
    if (!user.deletion_at) people.planRemoval(user, clock.iso(DELETION_DAYS * DAY_MS))
    return { scheduled_deletion_at: user.deletion_at }
  })
  http.signedIn('POST /users/me/deletion/cancel', ({ user }) => people.planRemoval(user, null))

  http.signedIn('GET /users/me/sessions', ({ user, session: own, lang }) => {
    const { city, country } = settings.ip_location
    const place = {
      city,
      country,
      country_name: country ? (new Intl.DisplayNames(lang, { type: 'region' }).of(country) ?? null) : null,
    }
    const sessions = people.sessions(user).map(
      (session): DeviceSession => ({
        id: session.id,
        device_name: session.device_name,
        platform: session.platform,
        ...place,
        created_at: session.created_at,
        last_seen_at: session.last_seen_at,
        app_version: session.app_version,
        current: session === own,
      }),
    )
    return { sessions }
  })
  http.signedIn('DELETE /users/me/sessions/:id', ({ user, session: own, params }) => {
    const session = people.sessions(user).find(one => one.id === params.id) ?? refuse('session_not_found')
    if (session === own) refuse('current_session')
    people.endSession(session)
  })
  http.signedIn('POST /users/me/sessions/revoke-all', ({ user, session }) => {
    world.stepUp.require(user, session)
    people.endSessions(user)
  })

  /** When the next copy may be asked for. */
  function nextExport(user: Id): number {
    const last = exports.get(user)
    return last ? Date.parse(last.requested_at) + DAY_MS : 0
  }
  http.signedIn('GET /users/me/data-export', ({ user }): DataExportStatus => {
    const next = nextExport(user.id)
    const request = exports.get(user.id)
    const isOpen = request?.sent_at && Date.parse(request.sent_at) + PASSWORD_DAYS * DAY_MS > clock.now()
    return {
      email_masked: maskEmail(user.email),
      can_request: next <= clock.now(),
      ...(next > clock.now() && { retry_at: new Date(next).toISOString() }),
      delay_minutes: EXPORT_MINUTES,
      ...(request && { request: { ...request, zip_password: isOpen ? request.zip_password : undefined } }),
    }
  })
  http.signedIn('POST /users/me/data-export', ({ user, session }) => {
    world.stepUp.require(user, session)
    if (!user.email) refuse('no_email_on_file')
    if (exports.get(user.id)?.status === 'queued') refuse('export_pending')
    const wait = nextExport(user.id) - clock.now()
    if (wait > 0) refuse('export_limit_reached', { retry_after: Math.ceil(wait / 1000) })
    const due = clock.now() + EXPORT_MINUTES * 60_000
    const request: NonNullable<DataExportStatus['request']> = {
      status: 'queued',
      send_after: new Date(due).toISOString(),
      requested_at: clock.iso(),
    }
    exports.set(user.id, request)
    clock.at(due, () => {
      if (exports.get(user.id) !== request) return
      const zip_password = randomBytes(9).toString('base64url')
      exports.set(user.id, { ...request, status: 'sent', sent_at: clock.iso(), zip_password })
    })
  })
  http.signedIn('DELETE /users/me/data-export', ({ user }) => {
    if (exports.get(user.id)?.status !== 'queued') refuse('export_not_found')
    exports.delete(user.id)
  })
}
