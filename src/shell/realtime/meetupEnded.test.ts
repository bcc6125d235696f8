import { expect, test } from 'vitest'
import type { MeetupEnded } from '../../services/records/socket'
import { runResets } from '../../services/resets'
import { getLiveModal, setLiveModal } from './liveModal'
import {
  endedToastKind,
  focusAfterMeetupEnded,
  getEndedEarly,
  markEndedEarly,
  nextFeedbackPrompt,
  ratablePrompts,
} from './meetupEnded'

const left: MeetupEnded = {
  room_id: 'a',
  intent_id: 'a',
  reason: 'left',
  ended_by: 'me',
  ended_at: '2026-05-01T12:00:00Z',
}
const cancelled = { ...left, reason: 'cancelled', ended_by: 'host', ended_at: '2026-05-01T12:00:05Z' }

test('a meetup ends once, with the last reason that was given', () => {
  expect(nextFeedbackPrompt(null, left)).toBe(left)
  expect(nextFeedbackPrompt(left, { ...left, ended_at: 'later' })).toBe(left)
  expect(nextFeedbackPrompt(left, cancelled)).toEqual({ ...cancelled, ended_at: left.ended_at })
  const another = { ...cancelled, intent_id: 'b' }
  expect(nextFeedbackPrompt(left, another)).toBe(another)
})

test.each([
  [left, 'left'],
  [{ ...cancelled, ended_by: 'me' }, 'cancelledByMe'],
  [cancelled, 'cancelled'],
  [{ ...cancelled, ended_by: null }, 'cancelled'],
])('endedToastKind %#', (ended, kind) => {
  expect(endedToastKind(ended, 'me')).toBe(kind)
})

test('an ended activity leaves the focus, and the focus goes with the last one', () => {
  expect(focusAfterMeetupEnded({ intent_ids: ['a', 'b'] }, left)).toEqual({ intent_ids: ['b'] })
  expect(focusAfterMeetupEnded({ intent_ids: ['a'] }, left)).toBeNull()
  expect(focusAfterMeetupEnded(undefined, left)).toBeNull()
})

test('companions of the last hundred meetups that ended early are not rated', () => {
  for (let n = 0; n < 101; n += 1) markEndedEarly(`m${n}`)
  const prompts = ['m0', 'm1', 'm100'].map(intent_id => ({ intent_id }))
  expect(ratablePrompts(prompts, getEndedEarly())).toEqual([{ intent_id: 'm0' }])
})

test('the next user is asked to rate, and finds no live map open', () => {
  markEndedEarly('a')
  setLiveModal('a')
  runResets()
  expect(ratablePrompts([{ intent_id: 'a' }], getEndedEarly())).toHaveLength(1)
  expect(getLiveModal()).toBeNull()
})
