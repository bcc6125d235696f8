import { describe, expect, test } from 'vitest'
import {
  addTags,
  filterText,
  fitName,
  type InterestTag,
  matchActivity,
  mergeSuggestions,
  sameTags,
  splitActivities,
  tagsFromServer,
  uniqueTags,
  visibleSuggestions,
} from './tags'

const TITLES = [
  { activity: 'coffee', titles: ['קפה', 'Coffee'] },
  { activity: 'walk', titles: ['הליכה', 'Walk'] },
  { activity: 'running', titles: ['ריצה', 'Running'] },
  { activity: 'beach', titles: ['ים', 'Beach'] },
  { activity: 'beer', titles: ['בירה', 'Beer'] },
  { activity: 'dancing', titles: ['ריקודים / סלסה', 'Dancing / salsa'] },
  { activity: 'hike', titles: ['טיול בטבע', 'Hike'] },
  { activity: 'hot_chocolate', titles: ['שוקו חם', 'Hot chocolate'] },
] as const

const tag = (label: string, activity_type: string | null = null, id = label): InterestTag => ({
  id,
  label,
  activity_type,
})
const labels = (tags: InterestTag[]) => tags.map(({ label }) => label)
const numbered = (count: number) => Array.from({ length: count }, (_, i) => tag(`tag ${i}`))

test.each([
  ['symbols go, runs of blanks close', "Ab  C'de!!", undefined, "Ab C'de"],
  ['a tab is a blank', 'טיול\tבטבע', undefined, 'טיול בטבע'],
  ['what goes may leave two blanks behind', 'a ; b', undefined, 'a b'],
  ['a blank at the end stays for the next word', 'New ', undefined, 'New '],
  ['accents, points and quotation marks of Hebrew stay', 'é שָׁלוֹם צה״ל ג׳', undefined, 'é שָׁלוֹם צה״ל ג׳'],
  ['emoji and fractions go', 'run🏃½2', undefined, 'run2'],
  ['cut to a length', 'abc ', 2, 'ab'],
  ['a letter outside the first plane counts once', '𐐀𐐁𐐂', 2, '𐐀𐐁'],
])('filterText: %s', (_, text, max, expected) => {
  expect(filterText(text, max)).toBe(expected)
})

test.each([
  ['cut to the field', '  Abcd-Efgh Ijkl-Mnop  ', 12, 'Abcd-Efgh Ij'],
  ['no blank is left where it was cut', 'Abc Defgh Ijk', 10, 'Abc Defgh'],
  ['no name', null, 12, ''],
])('fitName: %s', (_, text, max, expected) => {
  expect(fitName(text, max)).toBe(expected)
})

test.each([
  ['commas, a word and a full stop', 'running, coffee and salsa.', ['running', 'coffee', 'salsa']],
  ['capitals', 'Rock AND roll', ['Rock', 'roll']],
  ['Hebrew: the letter that joins two words goes', 'ריצה וקפה', ['ריצה', 'קפה']],
  ['Hebrew: or', 'ריצה או קפה', ['ריצה', 'קפה']],
  ['nothing but separators', ',, ,', []],
  ['a word that only begins like one', 'sandals, android', ['sandals', 'android']],
  ['joins nothing at the start', 'and coffee', ['and coffee']],
  ['too long', 'x'.repeat(200), ['x'.repeat(150)]],
  ['never half a letter', `${'x'.repeat(149)}𐐀`, ['x'.repeat(149)]],
])('splitActivities: %s', (_, text, expected) => {
  expect(splitActivities(text)).toEqual(expected)
})

test.each([
  ['a word of the label', 'Salsa night', 'dancing'],
  ['Hebrew', 'ים', 'beach'],
  ['one word of a title of two', 'טיול', null],
  ['a title of two words within the label', 'hot chocolate with friends', 'hot_chocolate'],
  ['part of a word', 'Walking', null],
  ['of two, the first of the catalogue', 'beer coffee', 'coffee'],
])('matchActivity: %s', (_, label, expected) => {
  expect(matchActivity(label, TITLES)).toBe(expected)
})

describe('a list', () => {
  test('keeps the first of each label, and gives a repeated id a new one', () => {
    const list = uniqueTags([tag('Coffee', null, '1'), tag('coffee', null, '2'), tag('Beer', null, '1')])
    expect(labels(list)).toEqual(['Coffee', 'Beer'])
    expect(list[0]?.id).toBe('1')
    expect(list[1]?.id).not.toBe('1')
  })

  test('takes new labels with their types, and none twice', () => {
    const list = addTags([tag('coffee', 'coffee')], ['Coffee', 'salsa', 'Salsa', 'chess'], TITLES)
    expect(list.map(({ label, activity_type }) => [label, activity_type])).toEqual([
      ['coffee', 'coffee'],
      ['salsa', 'dancing'],
      ['chess', null],
    ])
  })

  test('is full at 20, but never cut', () => {
    expect(labels(addTags(numbered(19), ['a', 'b', 'c'], TITLES)).slice(19)).toEqual(['a'])
    expect(addTags(numbered(22), ['a'], TITLES)).toHaveLength(22)
  })

  test.each([
    ['another order', [tag('a'), tag('b')], [tag('b'), tag('a')], false],
    ['another letter case', [tag('a')], [tag('A')], false],
    ['only another type and id', [tag('a', 'beer', '1')], [tag('a', null, '2')], true],
    ['one more', [tag('a')], [tag('a'), tag('b')], false],
  ])('sameTags: %s', (_, a, b, expected) => {
    expect(sameTags(a, b)).toBe(expected)
  })

  test('comes from the server without what only the server needs', () => {
    const record = { ...tag('Coffee', 'coffee', '7'), created_at: '2026-03-07' }
    expect(tagsFromServer([record])).toEqual([tag('Coffee', 'coffee', '7')])
  })
})

describe('suggestions', () => {
  test('leave out what the list has, by label or by type', () => {
    const offered = [tag('Coffee '), tag('Jogging', 'running'), tag('Chess'), tag('Cards')]
    const current = [tag('coffee'), tag('Morning run', 'running'), tag('Poetry')]
    expect(labels(visibleSuggestions(offered, current, 20))).toEqual(['Chess', 'Cards'])
    expect(visibleSuggestions(offered, numbered(20), 20)).toEqual([])
  })

  test('put the leading ones first and drop what means the same', () => {
    const merged = mergeSuggestions(
      [tag('Coffee', 'coffee')],
      [tag('Espresso', 'coffee'), tag(' coffee'), tag('Chess'), tag('Cards')],
    )
    expect(labels(merged)).toEqual(['Coffee', 'Chess', 'Cards'])
  })
})
