import type { Id } from '../../services/records/common'
import type { MeetupToRate } from '../../services/records/joining'
import { ratablePrompts } from '../../shell/realtime/meetupEnded'

/** More would push the list itself off the screen. */
const SHOWN = 2

export const ratingKey = (activityId: Id, userId: Id) => `${activityId} ${userId}`

export interface Settled {
  endedEarly: ReadonlySet<Id>
  /** Activities that the user doesn't want to rate now. */
  later: ReadonlySet<Id>
  /** Each a `ratingKey`. A list that was asked for earlier may still hold them. */
  rated: ReadonlySet<string>
}

/**
 * The meetups that can still be rated, with those whom the user hasn't rated yet. Once that is nobody, the meetup stays
 * for doing it again, and makes room for the next one to be rated.
 */
export function meetupsToShow(
  meetups: MeetupToRate[],
  { endedEarly, later, rated }: Settled,
  only?: Id,
): MeetupToRate[] {
  let asking = 0
  return ratablePrompts(meetups, endedEarly)
    .filter(({ intent_id, companions }) => {
      const isMeant = only === undefined || intent_id === only
      return isMeant && !later.has(intent_id) && companions.length > 0
    })
    .map(meetup => ({
      ...meetup,
      companions: meetup.companions.filter(({ id }) => !rated.has(ratingKey(meetup.intent_id, id))),
    }))
    .filter(({ companions }) => companions.length === 0 || ++asking <= SHOWN)
}
