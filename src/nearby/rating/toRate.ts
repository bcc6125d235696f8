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

/** The meetups that can still be rated, with those whom the user hasn't rated yet. */
export function meetupsToShow(
  meetups: MeetupToRate[],
  { endedEarly, later, rated }: Settled,
  only?: Id,
): MeetupToRate[] {
  return ratablePrompts(meetups, endedEarly)
    .filter(({ intent_id }) => !later.has(intent_id) && (only === undefined || intent_id === only))
    .map(meetup => ({
      ...meetup,
      companions: meetup.companions.filter(({ id }) => !rated.has(ratingKey(meetup.intent_id, id))),
    }))
    .filter(({ companions }) => companions.length > 0)
    .slice(0, SHOWN)
}
