import { expect, test } from 'vitest'
import { isTosUpdateRequired, regionBlockFrom, upcomingToAnnounce, updateRequiredFrom } from './signals'

test.each([
  ['by code', 403, { code: 'TOS_UPDATE_REQUIRED' }, true],
  ['by error', 403, { error: 'tos_update_required' }, true],
  ['another status', 401, { code: 'TOS_UPDATE_REQUIRED' }, false],
  ['no body', 403, null, false],
])('isTosUpdateRequired: %s', (_, status, body, expected) => {
  expect(isTosUpdateRequired(status, body)).toBe(expected)
})

test.each([
  ['a country', 451, { error: 'REGION_NOT_SUPPORTED', country: 'FR' }, { country: 'FR' }],
  ['no real country', 451, { error: 'REGION_NOT_SUPPORTED', country: 'XX' }, { country: null }],
  ['small letters', 451, { error: 'REGION_NOT_SUPPORTED', country: 'fr' }, { country: null }],
  ['another error', 451, { error: 'blocked', country: 'FR' }, null],
])('regionBlockFrom: %s', (_, status, body, expected) => {
  expect(regionBlockFrom(status, body)).toEqual(expected)
})

test.each([
  ['a version', { error: 'app_update_required', min_supported: '2.0.0' }, '2.0.0'],
  ['no version', { error: 'app_update_required' }, ''],
  ['a version too long to be one', { error: 'app_update_required', min_supported: '1'.repeat(33) }, ''],
  ['another error', { error: 'upgrade' }, null],
])('updateRequiredFrom: %s', (_, body, expected) => {
  expect(updateRequiredFrom(426, body)).toBe(expected)
})

test('terms to come are announced once, and only with a date', () => {
  const status = { accepted: true, upcoming: { version: '1.6.0', effective_at: '2026-05-01T00:00:00.000Z' } }
  const announced = { version: '1.6.0', effectiveAt: new Date('2026-05-01') }
  expect(upcomingToAnnounce(status, [])).toEqual(announced)
  expect(upcomingToAnnounce(status, ['1.6.0'])).toBeNull()
  const dateless = { accepted: true, upcoming: { version: '1.6.0', effective_at: 'soon' } }
  expect(upcomingToAnnounce(dateless, [])).toBeNull()
})
