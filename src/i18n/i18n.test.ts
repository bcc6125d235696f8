import { beforeEach, expect, test, vi } from 'vitest'
import { storage } from '../platform/storage'
import { subscribePopups } from '../ui/popups'
import {
  currentLanguage,
  i18n,
  initI18n,
  languagePreference,
  legalSections,
  setLanguagePreference,
  t,
  textIfKnown,
  translateIn,
} from './i18n'
import { armReturnRoute, consumeReturnRoute } from './returnRoute'

const arabic = vi.hoisted(() => ({ read: 0, fails: false }))
vi.mock('./catalogues', () => ({
  LOADERS: {
    async ar() {
      arabic.read += 1
      if (arabic.fails) throw new Error('no connection')
      return { group: { members_few: '{{count}} أعضاء', members_other: '{{count}} عضو' } }
    },
  },
}))
const restart = vi.hoisted(() => vi.fn(async () => undefined))
const layout = vi.hoisted(() => ({ rightToLeft: false }))
vi.mock('../platform/direction', () => ({
  isRightToLeft: () => layout.rightToLeft,
  setNextDirection: vi.fn(),
  restart,
}))

beforeEach(async () => {
  localStorage.clear()
  restart.mockClear()
  layout.rightToLeft = false
  await storage.set('mevra.language', 'en')
  await initI18n()
})

test('a text takes its values unchanged, its form by the count, and its gender', async () => {
  expect(t('onboarding.profile.missing', { fields: '<b>&' })).toContain('<b>&')
  expect(t('group.members', { count: 1 })).not.toBe(t('group.members', { count: 2 }))
  expect(t('activitiesTab.historyHost', { count: 0 })).toBe('You created it')
  expect(t('join.notInterested', { context: 'female' })).toBe('Not interested')
  expect(translateIn('he')('join.notInterested', { context: 'female' })).not.toBe(
    translateIn('he')('join.notInterested', { context: 'male' }),
  )
})

test.each([
  ['a Hebrew name', 'en', 'דנה', '\u200Eדנה wants to join'],
  ['an Arabic one behind a sign', 'en', '✨ ليلى', '\u200E✨ ليلى wants to join'],
  ['a name in the language of the sentence', 'en', 'Dana', 'Dana wants to join'],
  ['a Latin name', 'he', 'Dana', '\u200FDana רוצה להצטרף'],
  ['a Hebrew name', 'he', 'דנה', '\u200Fדנה רוצה להצטרף'],
] as const)(
  'a sentence runs as its language does, though it begins with %s: %s',
  (_, language, name, text) => {
    expect(translateIn(language)('join.wantsToJoin', { name })).toBe(text)
  },
)

test('Hebrew stays Hebrew at a count of two, also where a text has no form for it', () => {
  const hebrew = translateIn('he')
  expect(hebrew('friendGroups.count', { count: 2 })).toBe(
    hebrew('friendGroups.count', { count: 3 }).replace('3', '2'),
  )
  expect(hebrew('friendGroups.count', { count: 2 })).toMatch(/[א-ת]/)
})

test('a key is never shown', () => {
  expect((t as (key: string) => string)('errors.no_such_code')).toBe('')
  expect(textIfKnown('errors.no_such_code')).toBeNull()
  expect(textIfKnown('errors.generic')).toBe(t('errors.generic'))
})

test('a further catalogue is read when its language is chosen, with its own plural forms', async () => {
  expect(arabic.read).toBe(0)
  layout.rightToLeft = true
  await setLanguagePreference('ar')
  expect(arabic.read).toBe(1)
  expect(t('group.members', { count: 3 })).toBe('3 أعضاء')
  expect(t('group.members', { count: 11 })).toBe('11 عضو')
  expect(t('common.back')).toBe('Back') // what it lacks is English
})

test('a catalogue that does not load leaves the language as it is, and says so', async () => {
  const shown = vi.fn()
  const stop = subscribePopups(shown)
  arabic.fails = true
  i18n.removeResourceBundle('ar', 'translation')
  await setLanguagePreference('ar')
  stop()
  expect(shown).toHaveBeenCalledWith(expect.objectContaining({ message: t('errors.network_error') }))
  expect([currentLanguage(), languagePreference.get()]).toEqual(['en', 'en'])
  expect(await storage.get('mevra.language')).toBe('en')
  expect(restart).not.toHaveBeenCalled()
  arabic.fails = false
})

test('another direction restarts the app, but not twice when that did not help', async () => {
  await setLanguagePreference('he')
  expect(currentLanguage()).toBe('he')
  expect(restart).toHaveBeenCalledTimes(1)
  await initI18n()
  expect(restart).toHaveBeenCalledTimes(1)
  expect(i18n.language).toBe('he')
})

test('choosing the language already shown leaves no way back for the next sign-in', async () => {
  armReturnRoute('/settings')
  await setLanguagePreference('en')
  expect(consumeReturnRoute()).toBeNull()
})

test('the legal documents are whole', () => {
  expect(legalSections('terms')).toHaveLength(19)
  expect(legalSections('privacy')).toHaveLength(25)
})
