import { en } from '../locales/en.ts'
import { type Form, type Rules, readAccepted, readRules } from './rules.ts'
import { flatten, isPattern, type Texts } from './texts.ts'

/** What one text of a catalogue has to be. */
export interface Entry {
  key: string
  /** The family's key and the form, of a text that depends on a count. */
  family?: string
  form?: Form
  /** What the text says, in English. */
  english: string
  /** The text itself where nothing is left to the translator. */
  settled?: string
  /** `free`: the form stands for a single number, which may be a word. */
  count: 'shown' | 'left out' | 'free'
  /** In one of the sections whose texts are settled one by one. */
  early: boolean
  /** The section of a legal document that is translated; the whole document is English until it is. */
  legal: boolean
}

export interface Language {
  code: string
  rules: Rules
  accepted: Map<string, string>
  /** In the order of the catalogue. */
  entries: Map<string, Entry>
}

export const RIGHT_TO_LEFT_MARK = '\u200F'
const WAIT_A_MOMENT = 'Wait a moment before you ask for another code.'
const TRANSLATED_DOCUMENTS =
  'These documents are a translation. If it differs from the Hebrew version, the Hebrew version is the binding one.'
/** Asked for in this wording by the source of the data. */
const ATTRIBUTION = 'appInfo.ipAttribution'

const SAMPLE_COUNTS = [...Array(201).keys(), 1.5, 0.5, 1_000_000]

/** Some counts that a form is for. */
export function countsOf(code: string, rules: Rules, form: Form): number[] {
  if (form === 'zero' && !rules.forms.includes('zero')) return [0]
  const plural = new Intl.PluralRules(code)
  return SAMPLE_COUNTS.filter(count => plural.select(count) === form)
}

export function languageOf(
  code: string,
  rules = readRules(code),
  accepted = readAccepted(code),
  english: Texts = flatten(en),
): Language {
  const entries = new Map<string, Entry>()
  const sections = [...new Set([...english.keys()].map(key => key.split('.')[0]!))]
  const lastEarly = sections.indexOf(rules.settledThrough)
  const sameAsEnglish = new Set([...rules.english, ...rules.sameAsEnglish])
  const behindMark = new Set(rules.behindMark)
  const singles = new Set(
    (['zero', 'one', 'two', 'few', 'many', 'other'] as const).filter(
      form => countsOf(code, rules, form).filter(Number.isInteger).length === 1,
    ),
  )

  const settled = (key: string, wording: string, early: boolean, legal: boolean) => {
    if (key in rules.texts) return rules.texts[key]
    if (legal) return rules.legalDocuments === 'English' ? wording : undefined
    if (sameAsEnglish.has(key)) return (behindMark.has(key) ? RIGHT_TO_LEFT_MARK : '') + wording
    if (wording === '') return ''
    if (early || !(key === ATTRIBUTION || isPattern(wording))) return undefined
    if (code !== 'ur') return wording
    return RIGHT_TO_LEFT_MARK + wording.replace('→', '←') // from the old value on the right to the new one
  }
  const add = (key: string, wording: string, more: Partial<Entry> = {}) => {
    const early = sections.indexOf(key.split('.')[0]!) <= lastEarly
    const legal = /^legal\.(terms|privacy)\.sections\./.test(key)
    entries.set(key, {
      key,
      english: wording,
      settled: settled(key, english.get(key) ?? wording, early, legal),
      count: 'shown',
      early,
      legal: legal && rules.legalDocuments === 'own language',
      ...more,
    })
  }

  for (const [key, text] of english) {
    const family = key.replace(/_(zero|one|two|other)$/, '')
    const general = english.get(`${family}_other`)
    if (family === key || general === undefined || !english.has(`${family}_one`)) {
      if (rules.shorter?.includes(key)) add(key, WAIT_A_MOMENT)
      else if (key === 'legal.languageNotice' && rules.legalDocuments === 'own language')
        add(key, TRANSLATED_DOCUMENTS)
      else add(key, text)
      continue
    }
    if (entries.has(`${family}_${rules.forms[0]}`)) continue

    const counted = general.includes('{{count}}')
    const withZero = english.has(`${family}_zero`) && !rules.forms.includes('zero')
    for (const form of withZero ? [...rules.forms, 'zero' as const] : rules.forms) {
      const own = `${family}_${form}`
      const single = singles.has(form)
      const wordy = !counted || rules.withoutCount?.includes(own) || rules.formsWithoutCount?.includes(form)
      const shown = !single || rules.withCount?.includes(own)
      // a form for 21 as well as for 1 says what English says of many
      add(own, (counted && !single ? undefined : english.get(own)) ?? general, {
        family,
        form,
        count: rules.withCount?.includes(own) ? 'shown' : wordy ? 'left out' : shown ? 'shown' : 'free',
      })
    }
  }
  return { code, rules, accepted, entries }
}
