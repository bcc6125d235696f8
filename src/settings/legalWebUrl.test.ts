import { expect, test } from 'vitest'
import { legalWebUrl } from './legalWebUrl'

test.each([
  ['https://a.test//', 'terms', 'he', 'https://a.test/legal/terms?lang=he'],
  ['https://a.test', 'privacy', 'de', 'https://a.test/legal/privacy?lang=en'],
  ['https://a.test/', 'account-deletion', 'en', 'https://a.test/account-deletion?lang=en'],
] as const)('%s %s %s', (base, page, language, url) => {
  expect(legalWebUrl(base, page, language)).toBe(url)
})
