import { expect, test } from 'vitest'
import { inviteCodeFromReferrer, inviteCodeFromUrl } from './inviteLinks'

const CODE = 'ABCDEFGHJKMN'

test.each([
  ['a shared link', `https://app.example/a/${CODE.toLowerCase()}/?from=chat`, CODE],
  ['blanks around it', ` /a/${CODE} `, CODE],
  ['a path', `a/${CODE}`, CODE],
  ['the app scheme', `mevra://activity/${CODE}`, CODE],
  ['the app scheme with three strokes', `mevra:///activity/${CODE}#top`, CODE],
  ['a path of the app', `/activity/${CODE}`, CODE],
  ['a host without a scheme', `app.example/a/${CODE}`, null],
  ['a longer path', `https://app.example/b/a/${CODE}`, null],
  ['a blank in the query', `/a/${CODE}?from=a chat`, null],
  ['a letter that looks like a digit', '/a/ABCDEFGHJKMO', null],
  ['an activity that is no code', '/activity/0b5e8a52-6a3c-4a3e-9a58-2f6f1a0c7d11', null],
  ['far too long', `/a/${CODE}?${'x'.repeat(500)}`, null],
])('inviteCodeFromUrl: %s', (_, url, code) => {
  expect(inviteCodeFromUrl(url)).toBe(code)
})

test.each([
  ['encoded, after other pairs', 'utm_source=x&mevra_code=%61bcdefghjkmn', CODE],
  ['only the first one counts', `mevra_code=nope&mevra_code=${CODE}`, null],
  ['broken encoding', 'mevra_code=%E0%A4%A', null],
  ['none', 'utm_source=google-play', null],
])('inviteCodeFromReferrer: %s', (_, referrer, code) => {
  expect(inviteCodeFromReferrer(referrer)).toBe(code)
})
