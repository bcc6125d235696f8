/*
 * Issues short-lived friend codes and resolves scanned ones to their owner. Both routes share one
 * map from code to owner and expiry. A scan neither befriends anyone nor uses up the code; its
 * result reaches the scanner as a socket event, not in the reply.
 */
import { randomInt } from 'node:crypto'
import type { Id } from '../../src/services/records/common'
import type { FriendQr } from '../../src/services/records/friends'
import { read, text } from '../core/input.ts'
import { refuse } from '../core/refusal.ts'
import type { World } from '../world'

/**
 * Leaves out 0, 1, I, L and O, which are easily misread. The pattern in the scan route must accept
 * exactly this set.
 */
const SYMBOLS = '23456789ABCDEFGHJKMNPQRSTUVWXYZ'
const LINK = 'mevra://friend/'
const VALID_S = 5 * 60

/** Codes by which people find each other. */
export function friendCodeCalls(world: World): void {
  const { http, clock, people, friends, sockets } = world
  const codes = world.keep(new Map<string, { user: Id; until: number }>())

  http.signedIn('GET /friends/qr', ({ user }): FriendQr => {
    const code = Array.from({ length: 10 }, () => SYMBOLS[randomInt(SYMBOLS.length)]).join('')
    codes.set(code, { user: user.id, until: clock.now() + VALID_S * 1000 })
    return { payload: LINK + code, code, expires_in: VALID_S }
  })

  http.signedIn('POST /friends/qr/scan', ({ user, body }) => {
    // The link is removed before upper-casing because LINK is lower case. A bare code works too:
    // abcd234567 becomes ABCD234567.
    const code = read(body, { code: text() }).code.replace(LINK, '').toUpperCase()
    if (!/^[2-9A-HJKMNP-Z]{10}$/.test(code)) refuse('invalid_qr')
    const found = codes.get(code)
    const isValid = found && found.until > clock.now() && people.get(found.user)
    // An owner who blocked the scanner gives the same answer as an unknown or expired code, so the
    // block isn't revealed.
    if (!isValid || friends.hasBlocked(found.user, user.id)) refuse('qr_not_found')
    if (found.user === user.id) refuse('cannot_add_self')
    const friendship = friends.state(user.id, found.user)
    sockets.toUser(user.id, 'friend:found', { user: people.person(found.user), friendship })
  })
}
