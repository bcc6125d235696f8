// @vitest-environment node
import { expect, test } from 'vitest'
import { LOADERS } from '../catalogues'
import { catalogueFaults, missingKeys } from './faults'
import { languageOf } from './language'
import { flatten } from './texts'

// Makes one test per loader, named after its language code. Faults and missing keys go into one
// list that has to be empty, so a failing run shows all of them for that catalogue at once.
test.each(Object.entries(LOADERS))('%s keeps the rules of its language', async (code, load) => {
  const language = languageOf(code)
  const texts = flatten(await load())
  const missing = missingKeys(language, texts).map(key => ({ key, fault: 'is missing' }))
  const list = [...catalogueFaults(language, texts), ...missing].map(
    ({ key, fault }) => `${code} ${key}: ${fault}`,
  )
  expect(list, 'after a change of English: npx node scripts/translate.ts fill').toEqual([])
})
