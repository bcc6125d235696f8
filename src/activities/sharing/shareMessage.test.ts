import { beforeAll, expect, test } from 'vitest'
import { initI18n, setLanguagePreference, t } from '../../i18n/i18n'
import { type SharedActivity, shareMessage } from './shareMessage'

beforeAll(async () => {
  await initI18n()
  await setLanguagePreference('en')
})

const walk: SharedActivity = {
  id: 'a',
  activity_type: 'walk',
  custom_title: null,
  starts_at: null,
  visibility: 'public',
}

test.each<[string, Partial<SharedActivity>, string]>([
  [
    'with places',
    { spots_left: 2 },
    'Walk · Now\n2 spots left\nCome join me on Mevrando:\nhttps://m.test/a/X',
  ],
  ['full', { spots_left: 0 }, 'Walk · Now\nCome join me on Mevrando:\nhttps://m.test/a/X'],
  [
    'later, by its own name',
    { custom_title: 'To the lake', starts_at: new Date(2026, 5, 10, 9, 5).toISOString() },
    'To the lake · Wed, 6/10, 09:05\nCome join me on Mevrando:\nhttps://m.test/a/X',
  ],
])('an invitation: %s', (_, change, message) => {
  expect(shareMessage(t, { ...walk, ...change }, 'https://m.test/a/X')).toBe(message)
})
