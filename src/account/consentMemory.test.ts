import { beforeEach, expect, test } from 'vitest'
import { storage } from '../platform/storage'
import {
  CONSENT_KEY,
  deviceHasConsent,
  emailFromIdToken,
  forgetConsent,
  hasConsent,
  identityKey,
  rememberConsent,
} from './consentMemory'

beforeEach(() => localStorage.clear())

test('an address has one key however it is written, the same in every version of the app', () => {
  expect(identityKey('  Noa@Dev.Test ')).toBe(identityKey('noa@dev.test'))
  expect(identityKey('noa@dev.test')).toBe('b517926e39309')
})

test('consent holds for the address and the version, until the account is deleted here', async () => {
  await rememberConsent('noa@dev.test', '1.5.0')
  expect(await storage.get(CONSENT_KEY)).not.toContain('noa')
  expect(await hasConsent('NOA@dev.test', '1.5.0')).toBe(true)
  expect(await hasConsent('noa@dev.test', '1.6.0')).toBe(false)
  expect(await hasConsent('dan@dev.test', '1.5.0')).toBe(false)
  expect(await hasConsent('', '1.5.0')).toBe(false)
  expect(await deviceHasConsent('1.5.0')).toBe(true)
  await forgetConsent('noa@dev.test')
  expect(await deviceHasConsent('1.5.0')).toBe(false)
})

test.each([['{'], ['null'], ['"1.5.0"']])('a stored memory like %s counts as none', async text => {
  await storage.set(CONSENT_KEY, text)
  expect(await deviceHasConsent('1.5.0')).toBe(false)
  await rememberConsent('noa@dev.test', '1.5.0')
  expect(await hasConsent('noa@dev.test', '1.5.0')).toBe(true)
})

const tokenOf = (payload: object) => {
  const bytes = new TextEncoder().encode(JSON.stringify(payload))
  const text = btoa(String.fromCharCode(...bytes))
  return `head.${text.replace(/\+/g, '-').replace(/\//g, '_').replace(/=+$/, '')}.signature`
}

test.each([
  ['verified', tokenOf({ email: 'noa@dev.test', name: 'נועה לוי?>~', email_verified: true }), 'noa@dev.test'],
  ['says nothing about it', tokenOf({ email: 'noa@dev.test' }), 'noa@dev.test'],
  ['not verified', tokenOf({ email: 'noa@dev.test', email_verified: false }), null],
  ['no address', tokenOf({ email: 7 }), null],
  ['no token', 'noa', null],
])('the address in a Google token: %s', (_, token, expected) => {
  expect(emailFromIdToken(token)).toBe(expected)
})
