/*
 * Pins down what the redaction helpers hide and what they must leave readable. The first tables
 * feed single texts to the scanner: samples that must give one finding each, then near misses that
 * must give none. The later tests cover the log helpers for headers, bodies and paths, which
 * depend on key names, nesting depth and length as well as on the scanner.
 */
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

// Several samples sit right at a limit: 32 letters plus 8 make the 40 characters of
// aws_secret_key, and "sesame" has just the 6 that a password needs. The first Hebrew row carries
// a prefix letter, which passes the lookbehind because \w covers ASCII only.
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
  // The exact list also proves the order of the rules: the jwt sample fits auth_header too, but
  // the earlier jwt finding wins and the overlapping one is dropped.
  expect(findingTypes(text)).toEqual([type])
  expect(sanitizeText(text)).toContain('[REDACTED_SECRET]')
})

// Each row misses by one condition, such as 5 password characters instead of 6, or a run of 31
// instead of 32. The address is long and random enough, but runs inside a web address are exempt.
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
  // 32 different characters give 5 bits each, above the threshold of 4.
  expect(dlpVerdict(letters)).toBe('mask')
  expect(dlpVerdict(`${letters} password=sesame1`)).toBe('block')
  expect(dlpVerdict('see you there')).toBe('allow')
  // 16 symbols, each twice in 32, give exactly 4 bits, which still counts as random because the
  // comparison is >=.
  expect(shannonEntropy('0123456789abcdef0123456789abcdef')).toBe(4)
})

test('paths of a native stack are kept, the secrets in it are not', () => {
  // sanitizeText would mask the directory name here, since it is a long mixed run outside a web
  // address.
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

/** Fields in which the server and the app tell each other what nobody else may read. */
const SECRET_OR_PERSONAL = `
  token refresh_token push_token mfa_token appeal_token id_token idToken nonce code dev_code pin secret
  recovery_codes otpauth_url zip_password payload share_url ble_token ble_seen
  email email_masked phone birth_date children phone_hashes email_hashes google_profile
  display_name last_name given_name family_name name sender_name host_name from_name group_name
  custom_title title description subtitle label tags body details message transcript response file_name
  lat lng accuracy_m destination_name destination_lat destination_lng coordinates bbox city
`

test('a logged body holds ids and codes of errors, nothing secret or personal', () => {
  const fields = SECRET_OR_PERSONAL.trim().split(/\s+/)
  const id = '5f0c1f6e-7a7b-4f0e-9a51-0d4b8a1c2e3f'
  // As an object, details is walked through, so the conflict id survives; as a text it would be
  // hidden. The capital in Token checks that keys are compared in lower case.
  const logged = redactBody({
    error: 'activity_time_overlap',
    details: { conflict: { id, ...Object.fromEntries(fields.map(key => [key, `hidden ${key}`])) } },
    Token: 'hidden Token',
    lat: 32.0853,
    coordinates: [[32.0853, 34.7818]],
  })
  const text = JSON.stringify(logged)
  // Comparing matches with an empty list makes a failure name the leaked fields.
  expect([...text.matchAll(/hidden \w+|3[24]\.\d+/g)].map(([found]) => found)).toEqual([])
  expect(logged).toMatchObject({ error: 'activity_time_overlap', details: { conflict: { id } } })
})

test('a logged body is never long', () => {
  const deep = { a: { b: { c: { list: [1, 2], record: { x: 1 }, text: 'shown' } } } }
  // The values inside c are at depth 4, where arrays and objects collapse but texts still appear.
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

// The lower-case share code would pass as one of our own words; only the segment before it,
// exactly "share", gets it hidden.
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
