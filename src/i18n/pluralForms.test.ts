import { expect, test } from 'vitest'
import { LOADERS } from './catalogues'
import { languageOf } from './checker/language'
import { flatten } from './checker/texts'
import { i18n, initI18n } from './i18n'
import type { LanguageCode } from './languages'

const MILLION = 1_000_000
const GERMANIC = { one: [1], other: [0, 2, 5, 15, 21, 101] }
const CZECH = { one: [1], few: [2, 3, 4], many: [1.5], other: [0, 5, 11, 21, 22, 100] }
const SPANISH = {
  one: [1],
  many: [MILLION, 2 * MILLION],
  other: [0, 2, 3, 5, 11, 21, 1.5, 999_999, 1_500_000],
}

const COUNTS: Record<keyof typeof LOADERS, Record<string, number[]>> = {
  ar: {
    zero: [0],
    one: [1],
    two: [2],
    few: [3, 10, 103, 110],
    many: [11, 99, 111, 199],
    other: [100, 102, 200],
  },
  bg: GERMANIC,
  bn: { one: [0, 1], other: [2, 5, 21] },
  cs: CZECH,
  da: { one: [1, 1.5], other: [0, 2, 4, 6, 15, 2.5] },
  de: GERMANIC,
  el: { one: [1], other: [0, 2, 5, 21, 1.5] },
  es: SPANISH,
  et: { one: [1], other: [0, 2, 3, 5, 11, 21, 101, MILLION, 1.5] },
  fi: { one: [1], other: [0, 2, 21, 1.5] },
  fr: { one: [0, 1, 1.5], many: [MILLION, 2 * MILLION], other: [2, 3, 5, 11, 21, 2.5, 1_000_001] },
  ga: { one: [1], two: [2], few: [3, 5, 6], many: [7, 10], other: [0, 11, 21, 1.5, MILLION] },
  hi: { one: [0, 1, 0.5], other: [2, 3, 5, 11, 21, 1.5, MILLION] },
  hr: { one: [1, 21, 31, 101], few: [2, 3, 4, 22, 104], other: [0, 5, 11, 12, 14, 20, 25, 111] },
  hu: { one: [1], other: [0, 2, 5, 1.5] },
  it: SPANISH,
  lt: { one: [1, 21, 101], few: [2, 5, 9, 22, 102], many: [1.5], other: [0, 10, 11, 12, 19, 20, 30, 100] },
  lv: { zero: [0, 10, 11, 15, 19, 20, 30, 100, 111], one: [1, 21, 31, 101], other: [2, 9, 22, 25, 29, 102] },
  mt: { one: [1], two: [2], few: [0, 3, 5, 10], many: [11, 19], other: [21, 101, 1.5, MILLION] },
  nb: { one: [1], other: [0, 2, 5, 7, 21] },
  nl: GERMANIC,
  pl: { one: [1], few: [2, 3, 4, 22, 23, 24, 102], many: [0, 5, 11, 12, 13, 14, 21, 25, 112], other: [1.5] },
  pt: { one: [0, 1, 1.5], many: [MILLION, 2 * MILLION], other: [2, 3, 5, 11, 21, 1_000_001, 1_500_000] },
  ro: { one: [1], few: [0, 2, 19, 101, 119], other: [20, 100, 120] },
  ru: { one: [1, 21], few: [2, 3, 22], many: [0, 5, 11, 111, 112, MILLION], other: [1.5] },
  sk: CZECH,
  sl: { one: [1, 101], two: [2, 102], few: [3, 4, 103, 1.5], other: [0, 5, 11, 12, 13, 14, 21, 24, MILLION] },
  sv: { one: [1], other: [0, 2, 4, 6, 15, 1.5] },
  uk: { one: [1, 21, 101], few: [2, 3, 4, 22, 102], many: [0, 5, 11, 12, 14, 20, 25, 111], other: [1.5] },
  ur: { one: [1], other: [0, 2, 3, 5, 11, 21, 1.5, MILLION] },
  zh: { other: [0, 1, 2, 1.5, MILLION] },
}

test.each(Object.entries(COUNTS))('%s: each count gets the text of its form', async (code, counts) => {
  await initI18n()
  const texts = flatten(await LOADERS[code as keyof typeof LOADERS]())
  const families = new Map<string, Record<string, string>>()
  for (const { key, family, form } of languageOf(code).entries.values()) {
    // a form that is still missing stands for itself
    if (family)
      families.set(family, { ...families.get(family), [form!]: texts.get(key) ?? `${form} {{count}}` })
  }
  for (const [family, forms] of families) {
    for (const [form, text] of Object.entries(forms)) {
      i18n.addResource(code, 'translation', `${family}_${form}`, text)
    }
  }

  const translate = i18n.getFixedT(code as LanguageCode) as (key: string, values: object) => string
  const wrong: string[] = []
  for (const [family, forms] of families) {
    for (const [category, numbers] of Object.entries(counts)) {
      for (const count of numbers) {
        const form = count === 0 && forms.zero !== undefined ? 'zero' : category
        const expected = forms[form]!.replace('{{count}}', `${count}`)
        const shown = translate(family, { count, name: '{{name}}', names: '{{names}}', label: '{{label}}' })
        if (shown !== expected) wrong.push(`${family} with ${count}: "${shown}", not "${expected}"`)
      }
    }
  }
  expect(wrong).toEqual([])
  expect(Object.keys(counts).sort()).toEqual([...languageOf(code).rules.forms].sort())
})
