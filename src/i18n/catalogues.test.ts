import { expect, test } from 'vitest'
import { en } from './locales/en'
import { he } from './locales/he'
import { ur } from './locales/ur'

type Tree = { readonly [key: string]: unknown }

function texts(tree: Tree, prefix = ''): [string, string][] {
  return Object.entries(tree).flatMap(([key, value]) => {
    if (Array.isArray(value)) return []
    return typeof value === 'string' ? [[prefix + key, value]] : texts(value as Tree, `${prefix}${key}.`)
  }) as [string, string][]
}

const placeholders = (text: string) => [...new Set(text.match(/\{\{\w+\}\}/g))].sort()
const english = new Map(texts(en))
const hebrew = new Map(texts(he))

test('both languages have the same texts in the same order', () => {
  const shared = [...hebrew.keys()].filter(key => english.has(key))
  expect(shared).toEqual([...english.keys()])
  const more = [...hebrew.keys()].filter(key => !english.has(key))
  expect(more.filter(key => !/_(two|male|female)$/.test(key))).toEqual([])
})

test('a translation keeps the placeholders; only a form for one or two may write out the number', () => {
  const wrong = [...hebrew].filter(([key, text]) => {
    const original = english.get(key) ?? english.get(key.replace(/_(two|male|female)$/, '_other')) ?? ''
    const wanted = placeholders(original).filter(name => name !== '{{count}}' || !/_(one|two)$/.test(key))
    const has = placeholders(text).filter(name => name !== '{{count}}' || wanted.includes(name))
    return String(wanted) !== String(has)
  })
  expect(wrong).toEqual([])
})

test('English has a form for one of what it counts', () => {
  const plural = /\{\{(count|n)\}\} (\{\{\w+\}\} )?(\w+ )?(people|\w+s)\b/
  const neverOne = ['create.day.nowHint', 'wishes.friendsKnow']
  const wrong = [...english].filter(([key, text]) => !/_(one|other)$/.test(key) && plural.test(text))
  expect(wrong.map(([key]) => key)).toEqual(neverOne)
})

test('a Hebrew text reads from the right whatever stands first', () => {
  const wrong = [...hebrew].filter(([, text]) => {
    const start = text.replace(/^[^\p{L}{\u200F]*/u, '')
    return /[א-ת]/.test(text) && /^(\{\{|[A-Za-z])/.test(start)
  })
  expect(wrong).toEqual([])
})

test('between words that run from the right, "7-Zip" is held together', () => {
  const wrong = [...hebrew, ...texts(ur)].filter(([, text]) => /(?<![\u2066\d])\d+-[A-Za-z]/.test(text))
  expect(wrong).toEqual([])
})

test('both legal documents have the same sections and paragraphs', () => {
  for (const [document, paragraphs] of [
    ['terms', 73],
    ['privacy', 144],
  ] as const) {
    const counts = [en, he].map(language =>
      language.legal[document].sections.map(section => section.body.split(' • ').length),
    )
    expect(counts[0]).toEqual(counts[1])
    expect(counts[0]?.reduce((sum, count) => sum + count, 0)).toBe(paragraphs)
  }
})
