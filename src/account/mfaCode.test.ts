import { expect, test } from 'vitest'
import { attemptsLeft, cleanMfaCode, mfaCodeReady } from './mfaCode'

test.each([
  ['digits among others', ' Code: 12 34-567', false, '123456', true],
  ['letters, where only digits count', 'ab12cd', false, '12', false],
  ['a recovery code in lower case', 'abcde-12345', true, 'ABCDE-12345', true],
  ['without its dash', 'abcde12345', true, 'ABCDE12345', true],
  ['one character short', 'abcde-1234', true, 'ABCDE-1234', false],
  ['digits, where a recovery code would do too', '123456', true, '123456', true],
])('a second factor: %s', (_, typed, recoveryAllowed, kept, isReady) => {
  const code = cleanMfaCode(typed, recoveryAllowed)
  expect(code).toBe(kept)
  expect(mfaCodeReady(code, recoveryAllowed)).toBe(isReady)
})

test('attemptsLeft: 0 is an answer, and a failure without a reply has none', () => {
  expect(attemptsLeft({ body: { attempts_left: 0 }, details: { attempts_left: 3 } })).toBe(0)
  expect(attemptsLeft({ details: { attempts_left: 3 } })).toBe(3)
  expect(attemptsLeft(new Error('no connection'))).toBeNull()
  expect(attemptsLeft({ body: { attempts_left: -1 } })).toBeNull()
})
