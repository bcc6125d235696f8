import { expect, test } from 'vitest'
import { notFriends, restoreSuggestion, withoutSuggestion } from './contactSuggestions'

const person = (id: string, friendship: 'none' | 'friends' = 'none') => ({
  id,
  display_name: id,
  avatar_url: null,
  friendship,
})
const ids = (list: { id: string }[]) => list.map(({ id }) => id).join('')
const list = ['a', 'b', 'c'].map(id => person(id))

test('a suggestion taken out goes back to its place, but never in twice', () => {
  const { list: rest, removed } = withoutSuggestion(list, 'b')
  expect(ids(rest)).toBe('ac')
  expect(ids(restoreSuggestion(rest, removed!))).toBe('abc')
  expect(ids(restoreSuggestion(list, removed!))).toBe('abc')
  expect(ids(restoreSuggestion([], removed!))).toBe('b')
  expect(withoutSuggestion(list, 'x')).toEqual({ list, removed: null })
})

test('friends and hidden people are no suggestions', () => {
  expect(ids(notFriends([...list, person('d', 'friends')], new Set(['a'])))).toBe('bc')
})
