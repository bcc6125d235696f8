/*
 * Matches people who bump their phones at about the same time and place, and lets them become
 * friends once they have confirmed. A bump waits in a gathering until the clock closes it; match
 * then turns a gathering of two or more into a handshake and answers the waiting requests. From
 * there a member goes from found to confirmed to committed, and joined guards the later calls.
 * Confirmations, cancellations and new friendships are also told over sockets.
 */
import { randomInt, randomUUID } from 'node:crypto'
import type { Id, Point } from '../../src/services/records/common'
import type { HandshakeSession } from '../../src/services/records/friends'
import { distanceM } from '../core/geo.ts'
import { lat, lng, nullable, number, optional, read, text } from '../core/input.ts'
import type { User } from '../core/people'
import { refuse } from '../core/refusal.ts'
import type { World } from '../world'
import { bleToken, sightings } from './sightings.ts'

interface Gathering {
  place: Point
  /**
   * Each function ends the waiting bump request of its user.
   */
  answers: Map<Id, (matched: HandshakeSession | null) => void>
}
interface Handshake {
  id: string
  pin: string
  color: string
  members: Map<Id, HandshakeSession['my_state']>
}

const TOGETHER_M = 50
const GATHERING_MS = 3000
const COLORS = ['#C62828', '#6A1B9A', '#1565C0', '#00695C', '#B23C00']

/** People who bump their phones together. */
export function handshakeCalls(world: World): void {
  const { http, clock, people, friends, sockets } = world
  const gatherings = new Set<Gathering>()
  const handshakes = world.keep(new Map<string, Handshake>())
  world.onReset(() => {
    // Without an answer the open requests would hang, since clearing drops the functions that end
    // them.
    for (const { answers } of gatherings) for (const answer of answers.values()) answer(null)
    gatherings.clear()
  })

  function sessionFor(me: Id, { id, pin, color, members }: Handshake): HandshakeSession {
    return {
      session_id: id,
      members: [...members].map(([member, state]) => ({
        ...people.person(member),
        confirmed: state !== 'found',
      })),
      needs_pin: world.settings.handshake_pin,
      pin,
      color,
      my_state: members.get(me)!,
    }
  }

  function match(gathering: Gathering): void {
    gatherings.delete(gathering)
    const { answers } = gathering
    // randomInt leaves out its upper bound, so the pin runs from 1000 to 9999 and keeps four
    // digits.
    const handshake: Handshake = {
      id: randomUUID(),
      pin: String(randomInt(1000, 10_000)),
      color: COLORS[randomInt(COLORS.length)]!,
      members: new Map([...answers.keys()].map(id => [id, 'found'])),
    }
    if (answers.size > 1) handshakes.set(handshake.id, handshake)
    for (const [id, answer] of answers) answer(answers.size > 1 ? sessionFor(id, handshake) : null)
  }

  http.signedIn('POST /handshake/bump', async ({ user, body }) => {
    const place = read(body, {
      lat,
      lng,
      accuracy_m: number(0),
      peak_g: number(0),
      ble_token: nullable(bleToken),
      ble_seen: sightings,
    })
    // Measured from where the gathering began, not from each member: two people 40 m to either
    // side both fit, though they are 80 m apart. One person in it for whom friends.apart holds is
    // enough to keep the user out.
    const isNear = (one: Gathering) =>
      distanceM(one.place, place) <= TOGETHER_M &&
      ![...one.answers.keys()].some(id => friends.apart(id, user.id))
    let gathering = [...gatherings].find(isNear)
    if (!gathering) {
      const begun: Gathering = { place, answers: new Map() }
      gatherings.add(begun)
      clock.at(clock.now() + GATHERING_MS, () => match(begun))
      gathering = begun
    }
    const { answers } = gathering
    answers.get(user.id)?.(null) // the user has bumped again
    // The request stays open until match, a second bump of the same user or a reset calls the
    // stored function.
    return { matched: await new Promise<HandshakeSession | null>(answer => answers.set(user.id, answer)) }
  })

  function joined(user: User, id: string | undefined): Handshake {
    const handshake = handshakes.get(id ?? '')
    // Somebody who cancelled is no longer a member and gets handshake_not_found; the last one left
    // gets handshake_cancelled.
    if (!handshake?.members.has(user.id)) refuse('handshake_not_found')
    if (handshake.members.size < 2) refuse('handshake_cancelled')
    return handshake
  }
  const tellOthers = (
    user: User,
    { id, members }: Handshake,
    event: 'handshake:confirmed' | 'handshake:cancelled',
  ) =>
    sockets.toUsers(
      [...members.keys()].filter(member => member !== user.id),
      event,
      { session_id: id },
    )

  http.signedIn('GET /handshake/:id', ({ user, params }) => sessionFor(user.id, joined(user, params.id)))

  http.signedIn('POST /handshake/:id/confirm', ({ user, params, body }) => {
    const handshake = joined(user, params.id)
    const { pin } = read(body, { pin: optional(text()) })
    if (world.settings.handshake_pin && pin !== handshake.pin) refuse('pin_mismatch')
    // Confirming again changes nothing and tells nobody, and a committed member doesn't fall back.
    if (handshake.members.get(user.id) === 'found') {
      handshake.members.set(user.id, 'confirmed')
      tellOthers(user, handshake, 'handshake:confirmed')
    }
    return sessionFor(user.id, handshake)
  })

  http.signedIn('POST /handshake/:id/cancel', ({ user, params }) => {
    const handshake = joined(user, params.id)
    if (handshake.members.get(user.id) === 'committed') refuse('handshake_committed')
    handshake.members.delete(user.id)
    tellOthers(user, handshake, 'handshake:cancelled')
  })

  http.signedIn('POST /handshake/:id/commit', ({ user, params }) => {
    const handshake = joined(user, params.id)
    const state = handshake.members.get(user.id)
    if (state === 'found') refuse('handshake_not_confirmed')
    if (state === 'committed') refuse('handshake_committed')
    handshake.members.set(user.id, 'committed')
    // Whoever commits second of a pair makes the friendship. With three confirmed strangers the
    // first commit makes none, the second one and the third two; pairs who are friends already or
    // kept apart are passed over.
    const made = [...handshake.members]
      .filter(([id, other]) => id !== user.id && other === 'committed')
      .map(([id]) => id)
      .filter(id => !friends.are(id, user.id) && !friends.apart(id, user.id))
    for (const id of made) friends.befriend(user.id, id)
    sockets.toUsers(made, 'handshake:connected', { session_id: handshake.id })
    return { handshake: sessionFor(user.id, handshake), friends: made.map(id => people.person(id)) }
  })
}
