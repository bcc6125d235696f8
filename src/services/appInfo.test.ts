import { expect, test } from 'vitest'
import { type AppInfo, appInfoReport, buildDateLabel, cleanModel } from './appInfo'

test.each([
  ['the model has the maker in front', 'ACME', 'ACME X1', 'ACME X1'],
  ['so it has in other letters', 'acme', 'ACME X1', 'ACME X1'],
  ['it has not', 'acme', ' X1 ', 'acme X1'],
  ['no maker', ' ', 'X1', 'X1'],
  ['no model', 'acme', null, 'acme'],
  ['signs that a header could not carry', 'Acme', 'X1™  Ün', 'Acme X1 n'],
  ['nothing is left', null, '手機', null],
  ['too long', null, 'x'.repeat(70), 'x'.repeat(60)],
])('cleanModel: %s', (_, brand, model, expected) => {
  expect(cleanModel(brand, model)).toBe(expected)
})

test('a report leaves out what is not known', () => {
  const info: AppInfo = {
    version: '1.4.2',
    build: '57',
    buildDate: '2025-03-07',
    os: 'android',
    osVersion: 34,
    model: 'ACME X1',
    dev: false,
  }
  expect(appInfoReport('Report', info).split('\n')).toEqual([
    'Report',
    'app: Mevrando 1.4.2 (57)',
    'os: android 34',
    'version date: 2025-03-07',
    'device: ACME X1',
  ])
  const bare = { ...info, build: null, buildDate: null, osVersion: null, model: null }
  expect(appInfoReport('Report', bare).split('\n')).toEqual(['Report', 'app: Mevrando 1.4.2', 'os: android'])
})

test.each([
  ['2025-03-07', '07.03.2025'],
  ['2025-3-7', null],
  ['2025-03-07T10:00', null],
  [null, null],
])('buildDateLabel: %s', (date, expected) => {
  expect(buildDateLabel(date)).toBe(expected)
})
