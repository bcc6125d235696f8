/*
 * Runs the change of host when a host steps down: one member at a time gets an offer, and a
 * refusal, a missed deadline or passOver moves it to the next. askNext does that and keeps at most
 * one handover per activity; takeOver ends it by making the asked member the host, and with nobody
 * left to ask the activity is cancelled. stepDown and passOver are the way in for other topics.
 */
import type { Id } from '../../src/services/records/common'
import type { HostOffer } from '../../src/services/records/joining'
import { flag, read } from '../core/input.ts'
import { refuse } from '../core/refusal.ts'
import type { World } from '../world'
import { type Activity, iso } from './activities.ts'

const ANSWER_MS = 600_000

interface Handover {
  activity: Activity
  from: Id
  asked: Id
  deadline: number
  /**
   * Members still to be asked, in order, without the one being asked now.
   */
  left: Id[]
}

/** A host who steps down: the members are asked in turn whether they take over. */
export function hostOffers(world: World) {
  const { http, people, clock, sockets, activities, friends } = world
  const handovers = world.keep(new Map<Id, Handover>())

  function toRecord({ activity, from, deadline }: Handover): HostOffer {
    return {
      intent_id: activity.id,
      deadline: iso(deadline),
      custom_title: activity.custom_title ?? null,
      activity_type: activity.activity_type,
      from_name: people.name(from),
    }
  }

  const waitingFor = (user: Id) =>
    [...handovers.values()].filter(({ activity, asked }) => asked === user && !activities.isOver(activity))

  function askNext(activity: Activity, left: Id[]): void {
    // delete has to run even when members remain, so it stands first. It also returns true when
    // the last member left during an offer, so the cancellation still counts as one with members.
    const hadMembers = handovers.delete(activity.id) || activities.members(activity).length > 0
    if (activities.isOver(activity)) return
    // Checked anew each turn, as somebody may have left or been blocked while another was
    // thinking.
    const [asked, ...others] = left.filter(
      one => activities.isIn(activity, one) && !friends.apart(one, activity.host),
    )
    if (!asked) {
      activities.cancel(activity, activity.host, hadMembers)
      return
    }
    const deadline = clock.now() + ANSWER_MS
    const handover = { activity, from: activity.host, asked, deadline, left: others }
    handovers.set(activity.id, handover)
    sockets.toUser(asked, 'intent:host_offer', toRecord(handover))
    clock.at(deadline, () => {
      // An answer replaces or removes the handover, so an old timer finds another object or none
      // and does nothing.
      if (handovers.get(activity.id) === handover) askNext(activity, others)
    })
  }

  function takeOver({ activity, asked, from }: Handover): void {
    handovers.delete(activity.id)
    // Gathered before the host changes, so the one who steps down hears of it too.
    const everyone = activities.everyone(activity)
    // The new host no longer needs a request to be in.
    activity.requests = activity.requests.filter(({ user }) => user !== asked)
    activity.host = asked
    sockets.toUsers(everyone, 'intent:host_changed', { intent_id: activity.id })
    for (const request of activity.requests) {
      if (['pending', 'accepted'].includes(request.status)) {
        world.joining.setStatus(activity, request, request.status)
      }
    }
    world.chats.addLine(activity.id, asked, 'host_changed')
    const room = world.chats.room(activity.id)
    sockets.toUsers(activities.everyone(activity), 'group:member_left', { room_id: activity.id, room })
    sockets.leave(from, activity.id)
    world.liveMeetups.leave(activity, from)
    world.chats.closeDeserted(activity)
    activities.changed(activity)
  }

  // offers is assigned further down; the handler runs later, so it is set by then.
  http.signedIn('POST /intents/:id/host/leave', ({ user, params }) =>
    offers.stepDown(activities.own(params.id, user)),
  )
  http.signedIn('GET /intents/host-offers/mine', ({ user }) => ({
    offers: waitingFor(user.id).map(toRecord),
  }))
  http.signedIn('POST /intents/:id/host/offer/respond', ({ user, params, body }) => {
    const { accept } = read(body, { accept: flag })
    const handover =
      waitingFor(user.id).find(({ activity }) => activity.id === params.id) ?? refuse('intent_not_found')
    if (accept) takeOver(handover)
    else askNext(handover.activity, handover.left)
    return { outcome: accept ? 'transferred' : 'declined' }
  })

  const offers = {
    stepDown(activity: Activity): void {
      if (handovers.has(activity.id)) return // being asked already
      askNext(activity, activities.members(activity))
    },
    /** Whoever is out can't take over any more, nor can anybody whom a block parts from the host. */
    passOver(activity: Activity, user: Id): void {
      const handover = handovers.get(activity.id)
      if (handover?.asked === user) askNext(activity, handover.left)
    },
  }
  return offers
}

export type HostOffers = ReturnType<typeof hostOffers>
