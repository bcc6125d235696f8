import { expect, test, vi } from 'vitest'
import { customTitleFromDetails } from '../create/customTitle'
import {
  formatTemperature,
  isSuggestionApplied,
  type SeasonalPreset,
  suggestionDraft,
} from '../create/seasonal'
import { IDEAS, ideasForSetting, orderIdeas, typesForSetting } from './ideas'

vi.mock('../../platform/log')

test.each([
  ['marks at the end go', 'Board games tonight!!!', 'Board games tonight'],
  ['with the blank before them', 'Anyone for coffee ?', 'Anyone for coffee'],
  ['blanks are one', '  Tea \t and   cake\nat my place', 'Tea and cake'],
  ['nothing but marks', ' ?!.,;: ', null],
  ['nothing yet', '', null],
  ['just short enough', 'a'.repeat(40), 'a'.repeat(40)],
  ['one long word', 'a'.repeat(50), 'a'.repeat(40)],
  [
    'cut between words',
    'A long walk along the sea with whoever has time',
    'A long walk along the sea with whoever',
  ],
  ['the only space is too early', `On a ${'b'.repeat(50)}`, `On a ${'b'.repeat(35)}`],
  ['an emoji counts once', '🎉'.repeat(300), '🎉'.repeat(40)],
  ['an emoji of several is never cut', '👨‍👩‍👧'.repeat(60), '👨‍👩‍👧'.repeat(8)],
])('customTitleFromDetails: %s', (_, details, title) => {
  expect(customTitleFromDetails(details)).toBe(title)
})

test('recommended ideas lead, and none is lost or doubled', () => {
  const ids = orderIdeas(['beach', 'hike', 'coffee', 'hike']).map(({ id }) => id)
  expect(ids.slice(0, 3)).toEqual(['hike', 'coffee', 'hot_chocolate'])
  expect(ids).toHaveLength(IDEAS.length)
})

test('a setting narrows ideas and types, and leaves the chosen one', () => {
  expect(ideasForSetting(IDEAS, null, 'beer').map(({ id }) => id)).toEqual(['beer'])
  expect(ideasForSetting(IDEAS, 'outdoor', 'beer').map(({ id }) => id)).toEqual([
    'beer',
    ...['running', 'hike', 'community', 'volunteer', 'concert', 'festival', 'happening', 'camping'],
  ])
  const types = ['coffee', 'hike', 'walk']
  expect(typesForSetting(types, null, null)).toEqual([])
  expect(typesForSetting(types, 'indoor', null)).toEqual(['coffee', 'walk']) // no idea says where one walks
  expect(typesForSetting(types, 'indoor', 'hike')).toEqual(types)
})

test('a preset fills the details, and chooses an activity only when it is known', () => {
  const preset = { activity_type: 'quidditch', description: ` ${'x'.repeat(279)}🎉 ` } as SeasonalPreset
  expect(suggestionDraft(preset)).toEqual({ activity: null, description: 'x'.repeat(279) })
  const walk = { activity_type: 'walk', description: 'By the sea ' } as SeasonalPreset
  expect(suggestionDraft(walk)).toEqual({ activity: 'walk', description: 'By the sea' })
  expect(isSuggestionApplied(walk, 'walk', ' By the sea')).toBe(true)
  expect(isSuggestionApplied(walk, 'beach', 'By the sea')).toBe(false)
})

test.each([
  [21.5, '22°'],
  [-2.5, '-2°'],
  [-0.4, '0°'],
])('formatTemperature: %s', (celsius, text) => {
  expect(formatTemperature(celsius)).toBe(text)
})
