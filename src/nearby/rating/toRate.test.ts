import { expect, test } from 'vitest'
import { meetupsToShow, ratingKey } from './toRate'

const person = (id: string) => ({ id, display_name: null, avatar_url: null })
const meetups = ['a', 'b', 'c', 'd'].map(intent_id => ({
  intent_id,
  activity_type: 'coffee',
  companions: [person('x'), person('y')],
}))
const none = { endedEarly: new Set<string>(), later: new Set<string>(), rated: new Set<string>() }
const shown = (settled: Partial<typeof none>, only?: string) =>
  meetupsToShow(meetups, { ...none, ...settled }, only)
    .map(({ intent_id, companions }) => `${intent_id}:${companions.map(({ id }) => id).join('')}`)
    .join(' ')

test.each([
  ['two at a time', {}, undefined, 'a:xy b:xy'],
  ['whoever is rated leaves', { rated: new Set([ratingKey('a', 'x')]) }, undefined, 'a:y b:xy'],
  [
    'a meetup whose companions are all rated stays, and makes room',
    { rated: new Set([ratingKey('a', 'x'), ratingKey('a', 'y')]) },
    undefined,
    'a: b:xy c:xy',
  ],
  [
    'so does one that did not take place, and one for later',
    { endedEarly: new Set(['a']), later: new Set(['c']) },
    undefined,
    'b:xy d:xy',
  ],
  ['a chat asks about its own meetup', {}, 'c', 'c:xy'],
])('meetupsToShow: %s', (_, settled, only, expected) => {
  expect(shown(settled, only)).toBe(expected)
})
