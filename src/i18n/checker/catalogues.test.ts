// @vitest-environment node
import { afterAll, expect, test } from 'vitest'
import { LOADERS } from '../catalogues'
import { catalogueFaults, missingKeys } from './faults'
import { languageOf } from './language'
import { flatten } from './texts'

/** Until a catalogue is whole, the app shows English for what it lacks. Set this when all of them are. */
const WHOLE = false

const unfinished: string[] = []
afterAll(() => {
  if (unfinished.length > 0) console.info(`Texts still shown in English: ${unfinished.join(', ')}`)
})

test.each(Object.entries(LOADERS))('%s keeps the rules of its language', async (code, load) => {
  const language = languageOf(code)
  const texts = flatten(await load())
  const missing = missingKeys(language, texts)
  if (missing.length > 0) unfinished.push(`${code} ${missing.length}`)

  const faults = catalogueFaults(language, texts)
  if (WHOLE) faults.push(...missing.map(key => ({ key, fault: 'is missing' })))
  const list = faults.map(({ key, fault }) => `${code} ${key}: ${fault}`)
  expect(list, 'after a change of English: npx node scripts/translate.ts fill').toEqual([])
})
