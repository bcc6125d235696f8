import { beforeEach, expect, test, vi } from 'vitest'
import { apiBaseUrl, DEFAULT_API_BASE_URL, socketBaseUrl } from './baseUrl'
import { checkServerUrl, NO_OVERRIDE, parseStoredLab, saveLab } from './serverOverride'

vi.mock('../platform/log')

const ok = (url: string, upgraded = false) => ({ ok: true, url, upgraded })
const refused = (error: string) => ({ ok: false, error })

test.each([
  ['as typed', '192.168.1.20:3000', 'api', true, ok('http://192.168.1.20:3000')],
  [
    'as typed, where plain is not allowed',
    '192.168.1.20:3000',
    'api',
    false,
    ok('https://192.168.1.20:3000', true),
  ],
  ['a plain one far away', 'http://example.org/', 'api', true, ok('https://example.org', true)],
  ['a socket', ' wss://example.org/ ', 'ws', false, ok('wss://example.org')],
  ['a socket in place of the API', 'ws://example.org', 'api', true, refused('scheme')],
  ['another scheme', 'ftp://example.org', 'ws', true, refused('scheme')],
  ['a password', 'https://me:secret@example.org', 'api', true, refused('credentials')],
  ['a query', 'https://example.org?a=1', 'api', true, refused('invalid')],
  ['an empty query', 'https://example.org/?', 'api', true, refused('invalid')],
  ['blanks', '  ', 'api', true, refused('invalid')],
] as const)('checkServerUrl: %s', (_, text, kind, dev, expected) => {
  expect(checkServerUrl(text, kind, { dev })).toEqual(expected)
})

test.each([
  ['not JSON', '{', NO_OVERRIDE],
  ['empty', '{"api_url":"","ws_url":null}', NO_OVERRIDE],
  [
    'one of two that is no longer allowed',
    '{"api_url":"ftp://example.org","ws_url":"wss://example.org"}',
    { apiUrl: null, wsUrl: 'wss://example.org' },
  ],
])('a stored override: %s', (_, text, expected) => {
  expect(parseStoredLab(text, { dev: false })).toEqual(expected)
})

beforeEach(() => localStorage.clear())

test('a saved server is in force at once and after a restart, until it is taken back', async () => {
  await saveLab({ apiUrl: 'https://lab.example.org', wsUrl: null })
  expect([apiBaseUrl(), socketBaseUrl()]).toEqual(['https://lab.example.org', 'https://lab.example.org'])

  vi.resetModules()
  const restarted = { lab: await import('./serverOverride'), base: await import('./baseUrl') }
  await restarted.lab.loadStoredLab()
  expect(restarted.base.apiBaseUrl()).toBe('https://lab.example.org')

  await saveLab(NO_OVERRIDE)
  expect(apiBaseUrl()).toBe(DEFAULT_API_BASE_URL)
  expect(localStorage).toHaveLength(0)
})

test('a build for the users knows no other server', async () => {
  localStorage.setItem('mevra.lab.server', '{"api_url":"https://lab.example.org","ws_url":null}')
  localStorage.setItem('mevra.lab.ipTrail', '1')
  vi.resetModules()
  vi.doMock('../platform/build', () => ({ isDevelopment: false }))
  vi.doMock('./buildSettings', () => ({ buildSettings: { apiUrl: 'https://api.example.org', lab: 'true' } }))
  const shipped = { lab: await import('./serverOverride'), base: await import('./baseUrl') }
  await shipped.lab.loadStoredLab()
  await shipped.lab.saveLab({ apiUrl: 'https://other.example.org', wsUrl: null })
  expect(shipped.base.apiBaseUrl()).toBe('https://api.example.org')
  expect(Object.keys(localStorage)).toEqual(['mevra.lab.server'])
})
