import { expect, test } from 'vitest'
import {
  containsSecret,
  dlpVerdict,
  findingTypes,
  redactBody,
  redactHeaders,
  redactPath,
  sanitizeKnownSecrets,
  sanitizeText,
  shannonEntropy,
} from './redact'

// put together here, so that no file holds a text that looks like a real key
const letters = 'aB3dE5gH7jK9mN1pQ2rS4tU6vW8xY0zA'
const web = `eyJ${letters}.eyJ${letters}.${letters}`

test.each([
  ['private_key', `-----BEGIN ${'RSA PRIVATE'} KEY-----`],
  ['aws_access_key', `key ${'AKIA'}ABCD1234EFGH5678 here`],
  ['aws_secret_key', `aws_secret_access_key = "${letters}/+abCD12"`],
  ['google_api_key', `${'AIza'}${letters}_-1`],
  ['google_oauth_secret', `${'GOCSPX'}-${letters}`],
  ['github_token', `${'ghp'}_${letters}abcd`],
  ['slack_token', `${'xoxb'}-1234567890`],
  ['stripe_key', `${'sk_live'}_${letters}`],
  ['openai_key', `${'sk-proj'}-${letters}`],
  ['jwt', `Authorization: Bearer ${web}`],
  ['connection_string', 'see postgres://me:mine@db/one for it'],
  ['auth_header', `Bearer ${letters}`],
  ['password_assignment', 'Password: sesame'],
  ['password_assignment', 'הסיסמה: שלום123'],
  ['password_assignment', 'pass=abcdefg1'],
  ['high_entropy', `it is ${letters} then`],
])('%s is found in "%s"', (type, text) => {
  expect(findingTypes(text)).toEqual([type])
  expect(sanitizeText(text)).toContain('[REDACTED_SECRET]')
})

test.each([
  ['plain words', 'Coffee at the port at 17:30? Bring a ball'],
  ['a password too short', 'password: 12345'],
  ['"pass" without a digit', 'pass: tomorrow'],
  ['part of a longer word', 'bypass: route66now'],
  ['an id', '5f0c1f6e-7a7b-4f0e-9a51-0d4b8a1c2e3f'],
  ['no digit', 'abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMN'],
  ['31 mixed characters', letters.slice(0, 31)],
  ['a long address', `https://example.org/a/${letters}`],
])('no secret: %s', (_, text) => {
  expect(containsSecret(text)).toBe(false)
})

test('a run that only looks random is masked, a known secret is blocked', () => {
  expect(dlpVerdict(letters)).toBe('mask')
  expect(dlpVerdict(`${letters} password=sesame1`)).toBe('block')
  expect(dlpVerdict('see you there')).toBe('allow')
  expect(shannonEntropy('0123456789abcdef0123456789abcdef')).toBe(4)
})

test('paths of a native stack are kept, the secrets in it are not', () => {
  const frame = `#00 pc 0004 /data/app/~~${letters}==/base.apk`
  expect(sanitizeKnownSecrets(`${frame} password=sesame1`)).toBe(`${frame} [REDACTED_SECRET]`)
})

test('headers show what kind of token went out, not which', () => {
  expect(
    redactHeaders({ Authorization: 'bearer 12345678', 'X-Install-Id': 'abc', Accept: 'application/json' }),
  ).toEqual({
    Authorization: 'bearer [redacted 8 chars]',
    'X-Install-Id': '[redacted]',
    Accept: 'application/json',
  })
})

test('a logged body holds ids and codes of errors, nothing secret or personal', () => {
  const logged = JSON.stringify(
    redactBody({
      id: '5f0c1f6e-7a7b-4f0e-9a51-0d4b8a1c2e3f',
      error: 'activity_time_overlap',
      Token: 'secret-1',
      recovery_codes: ['secret-2'],
      otpauth_url: 'otpauth://totp/x?secret-3',
      mfa_token: 'secret-4',
      pin: 'secret-5',
      payload: 'mevra://friend/secret-6',
      share_url: 'https://x.org/a/secret-7',
      ble_token: 'secret-8',
      ble_seen: [{ token: 'secret-9' }],
      zip_password: 'secret-10',
      message: { body: 'secret-11', transcript: 'secret-12' },
      owner: { display_name: 'secret-13' },
      details: 'secret-14',
      destination: { name: 'secret-15', lat: 32.0853, lng: 34.7818 },
      destination_lat: 32.0853,
      coordinates: [[32.0853, 34.7818]],
      bbox: '32.0853,34.7818',
    }),
  )
  expect(logged).not.toMatch(/secret-|32\.0|34\.7/)
  expect(logged).toContain('5f0c1f6e-7a7b-4f0e-9a51-0d4b8a1c2e3f')
  expect(logged).toContain('activity_time_overlap')
})

test('a logged body is never long', () => {
  const deep = { a: { b: { c: { list: [1, 2], record: { x: 1 }, text: 'shown' } } } }
  expect(redactBody(deep)).toEqual({
    a: { b: { c: { list: '[array(2)]', record: '[object]', text: 'shown' } } },
  })
  expect(redactBody(Array.from({ length: 25 }, () => 1))).toEqual([...Array(20).fill(1), '… +5 more'])
  expect(redactBody('ab '.repeat(100))).toBe(`${'ab '.repeat(100).slice(0, 200)}… [300 chars]`)
  expect(redactBody({ code: null, email: 'a@example.org', lat: 3 })).toEqual({
    code: null,
    email: '[redacted 13 chars]',
    lat: '[redacted]',
  })
})

test.each([
  ['/api/v1/places/search?q=Caf%C3%A9&lat=32.1', '/api/v1/places/search?q=…&lat=…'],
  ['/api/v1/share/ab34efgh5678', '/api/v1/share/[redacted]'],
  ['/api/v1/anything/AB34EFGH5678', '/api/v1/anything/[redacted]'],
  [
    '/api/v1/intents/5f0c1f6e-7a7b-4f0e-9a51-0d4b8a1c2e3f/share-events',
    '/api/v1/intents/5f0c1f6e-7a7b-4f0e-9a51-0d4b8a1c2e3f/share-events',
  ],
])('redactPath: %s', (path, expected) => {
  expect(redactPath(path)).toBe(expected)
})
