import { beforeEach, expect, test, vi } from 'vitest'
import type { AgainTemplate } from '../../services/records/activities'
import type { FriendGroup } from '../../services/records/friends'
import { repeated } from './againTemplate'
import { type CreateForm, createForm } from './createForm'
import { canPublish, isForAnother, type Surroundings } from './formRules'
import { intentDraft } from './intentDraft'

vi.mock('../../platform/log')

const NOW = new Date(2027, 2, 10, 12, 10) // a Wednesday
const HERE = { lat: 32, lng: 34.7 }
const FAR = { name: 'Far away', lat: 32, lng: 35.7 }
const PLACE = { here: HERE, destination: { name: 'Near the host', ...HERE } }
const around: Surroundings = { now: NOW, position: HERE, groups: [], areGroupsNew: true, gender: 'male' }
const group = (id: string) => ({ id, name: id }) as FriendGroup

beforeEach(() => void vi.useFakeTimers({ now: NOW }))

function filled(part: Partial<CreateForm>): CreateForm {
  const form = createForm(NOW)
  form.change({ activityType: 'coffee', ...part })
  return form.get()
}
const sent = (part: Partial<CreateForm>, more: Partial<Surroundings> = {}, replacing: string[] = []) =>
  intentDraft(filled(part), { ...around, ...more }, PLACE, { replacing, acknowledged: null })

test('an activity that starts now and is open to everybody is sent without a word too many', () => {
  const plain = {
    activity_type: 'coffee',
    destination: PLACE.destination,
    travel_mode: 'driving',
    target_gender: 'all',
    ...HERE,
    ttl_minutes: 30,
    max_participants: 2,
  }
  expect(sent({})).toEqual(plain)
  expect(sent({ details: '  ', groupIds: ['work'], allowNominations: true })).toEqual(plain)
})

test('an idea of one’s own, for a group of friends, tomorrow, in place of something else', () => {
  const form: Partial<CreateForm> = {
    activityType: null,
    kind: 'community',
    details: 'Clean the beach!\nBring gloves.',
    day: 1,
    weekMinutes: 630,
    visibility: 'friends',
    groupIds: ['work', 'gone'],
    allowNominations: true,
    anyAdult: true,
    groupSize: 6,
    again: { id: 'earlier', names: [], activityType: null },
  }
  expect(sent(form, { groups: [group('work')] }, ['old'])).toMatchObject({
    activity_type: 'custom',
    custom_title: 'Clean the beach',
    description: form.details,
    intent_category: 'community_volunteer',
    scheduled_at: new Date(2027, 2, 11, 10, 30).toISOString(),
    ttl_minutes: 60,
    visibility: 'friends',
    visible_group_ids: ['work'],
    allow_nominations: true,
    again_of: 'earlier',
    replace_conflict_ids: ['old'],
  })
})

test('what could not be looked up is no reason to show the activity to more people', () => {
  const groupsOf = (read: Partial<Surroundings>) =>
    sent({ visibility: 'friends', groupIds: ['work'] }, read)?.visible_group_ids
  expect(groupsOf({ groups: null, areGroupsNew: false })).toEqual(['work'])
  expect(groupsOf({ groups: [group('home')], areGroupsNew: false })).toEqual(['work']) // it may be newer
  expect(groupsOf({ groups: [group('home')] })).toEqual(['work']) // it was deleted, and the server says so

  const genderOf = (gender: Surroundings['gender']) =>
    sent({ targetGender: 'female_only' }, { gender })?.target_gender
  expect(genderOf(undefined)).toBe('female_only')
  expect(genderOf(null)).toBe('all')
})

test('who has asked for another idea since repeats nothing', () => {
  const again = { id: 'old', names: [], activityType: 'coffee' }
  expect(sent({ again })?.again_of).toBe('old')
  expect(sent({ again, activityType: 'beer' })?.again_of).toBeUndefined()
  expect(sent({ again, activityType: null, details: 'Tea' })?.again_of).toBeUndefined()
})

test('a friend hears of what they wished for, and of nothing else', () => {
  const friendWish = { userId: 'dana', activityType: 'coffee' }
  expect(sent({ friendWish })?.for_wish_of).toBe('dana')
  expect(sent({ friendWish, activityType: 'beer' })?.for_wish_of).toBeUndefined()
})

test('an age or a gender that can no longer be asked for is not', () => {
  expect(sent({ anyAdult: true, groupSize: 5 })?.age_range).toBe('any_adult')
  expect(sent({ anyAdult: true, groupSize: 6 })?.age_range).toBeUndefined()
  expect(sent({ targetGender: 'female_only' })?.target_gender).toBe('all')
  expect(sent({ targetGender: 'female_only' }, { gender: 'female' })?.target_gender).toBe('female_only')
})

const FULL = { per_day: { '2027-03-10': 5 } }
test.each<[string, Partial<CreateForm>, boolean]>([
  ['an activity', {}, true],
  ['only a first line', { activityType: null, details: 'Tea' }, true],
  ['nothing that has a name', { activityType: null, details: '!!!' }, false],
  ['a group that was deleted', { visibility: 'friends', groupIds: ['gone'] }, false],
  ['all friends', { visibility: 'friends' }, true],
  ['a password in the details', { details: 'password: hunter22' }, false],
  ['a time that has passed', { day: 0, todayMinutes: 720 }, false],
  ['the end of the last day', { day: 7, weekMinutes: 23 * 60 + 30 }, true],
  ['no time left today', { day: 0, todayMinutes: null }, false],
  ['a place too far away for now', { destination: FAR }, false],
  ['the same tomorrow', { destination: FAR, day: 1 }, true],
])('canPublish: %s', (_, part, expected) => {
  expect(canPublish(filled(part), around, null)).toBe(expected)
})

test('a full day can’t take one more, the next one can', () => {
  expect(canPublish(filled({}), around, FULL)).toBe(false)
  expect(canPublish(filled({ day: 1 }), around, FULL)).toBe(true)
})

const template: AgainTemplate['template'] = {
  activity_type: 'hike',
  custom_title: null,
  description: 'Up the hill',
  max_participants: 9,
  target_gender: 'all',
  visibility: 'friends',
  visible_group_ids: ['work'],
  allow_nominations: false,
  age_range: 'any_adult',
  travel_mode: 'cycling',
  destination: FAR,
}
const again = (part: Partial<AgainTemplate['template']>, starts_at = '') =>
  repeated('old', { template: { ...template, ...part }, starts_at, participants: [{}] }, 'Someone', NOW)

test('an earlier activity comes back whole', () => {
  expect(again({}, new Date(2027, 2, 17, 9, 30).toISOString())).toEqual({
    activityType: 'hike',
    kind: 'meetup',
    details: 'Up the hill',
    visibility: 'friends',
    groupIds: ['work'],
    allowNominations: false,
    targetGender: 'all',
    anyAdult: true,
    destination: FAR,
    destinationZone: null,
    groupSize: 9,
    travelMode: 'cycling',
    day: 7,
    weekMinutes: 570,
    again: { id: 'old', names: ['Someone'], activityType: 'hike' },
  })
})

test('what was for friends and their friends is not repeated for everybody', () => {
  expect(again({ visibility: 'friend_brings_friend' })).toMatchObject({
    visibility: 'friends',
    allowNominations: true,
  })
})

test('a title of one’s own is the first line again', () => {
  const custom = { activity_type: 'custom', custom_title: 'Tea' }
  expect(again({ ...custom, description: 'And cake' })).toMatchObject({
    activityType: null,
    details: 'Tea\nAnd cake',
  })
  expect(again({ ...custom, description: 'Tea!\nAnd cake' }).details).toBe('Tea!\nAnd cake')
})

test('a start that the form doesn’t offer, or half a template, leaves the rest as it was', () => {
  expect(again({}, new Date(2027, 2, 19).toISOString())).not.toHaveProperty('day')
  expect(again({}, new Date(2027, 2, 9).toISOString())).not.toHaveProperty('day')
  const half = repeated('old', { template: { activity_type: 'hike' } as never }, 'Someone', NOW)
  expect(half).toMatchObject({ activityType: 'hike', details: '', visibility: 'public', destination: null })
  expect(half).not.toHaveProperty('groupSize')
  expect(repeated('old', {}, 'Someone', NOW).again).toMatchObject({ id: 'old', names: [] })
})

test.each<[string, Partial<CreateForm>, boolean]>([
  ['the same', { activityType: 'beer', details: 'At the bar' }, false],
  ['only a place so far', { activityType: null, destination: FAR }, false],
  ['another one', { activityType: 'coffee' }, true],
  ['an idea of one’s own', { activityType: null, details: 'Chess' }, true],
  [
    'the last one again',
    { activityType: 'beer', again: { id: 'old', names: [], activityType: 'beer' } },
    true,
  ],
])('isForAnother, when somebody wishes for a beer: %s', (_, part, expected) => {
  expect(isForAnother(filled(part), 'beer')).toBe(expected)
})
