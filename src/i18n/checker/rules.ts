import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'

export type Form = 'zero' | 'one' | 'two' | 'few' | 'many' | 'other'

/**
 * What a language's catalogue keeps to. Keys stand for the texts under them; where a field says nothing else,
 * it holds for all sections. `settledThrough` is the last section whose texts are settled one by one.
 */
export interface Rules {
  name: string
  settledThrough: string
  forms: Form[]
  /** Forms with the text of another one. */
  repeats?: Partial<Record<Form, Form>>
  /** Stands between the number and its noun in a form that otherwise repeats another one. */
  linkingWord?: string
  /** Forms whose number is a word, or goes without saying. */
  formsWithoutCount?: Form[]
  withoutCount?: string[]
  withCount?: string[]

  /** English wording; a form that English lacks takes its `_other` text. */
  english: string[]
  /** The same as English, since the word is the same or there is none. */
  sameAsEnglish: string[]
  /** Texts without a letter of the language that still begin with the right-to-left mark. */
  behindMark?: string[]
  /** With the mark though none is needed, and without it though one would be. */
  alsoMarked?: string[]
  unmarked?: string[]
  texts: Record<string, string>
  /** Pieces that a text contains, in capitals or not. */
  holds?: Record<string, string[]>
  /** Values stand in the order that English has them in. */
  valuesInOrder?: boolean
  /** Texts that English has twice are alike here too, and no others. */
  sharedTexts?: { except: string[] }
  /** Only says to wait a moment before asking for another code. */
  shorter?: string[]
  legalDocuments: 'own language' | 'English'

  /** How the user is spoken to; the texts that are polite instead; words that elsewhere would be a slip. */
  address: string
  polite?: string[]
  otherAddress?: string[]
  /** Words for what many texts name. */
  terms?: Record<string, string>

  /** What may be joined to the product's name; `-` stands for a hyphen and any word. */
  productEndings: string[]
  /** How often the name stands in a text, where that isn't as in English. */
  productTimes?: Record<string, number>
  /** Names that stay elsewhere, and have a word of their own here. */
  translatedNames?: string[]

  quotes: [string, string]
  straightQuotes?: string[]
  curlyApostrophe?: string[]
  thousands: string
  /** The language's own digits, and the texts that keep 0 to 9. */
  digits?: string
  latinDigits?: string[]
  /** Besides 0, 1 and 2. */
  numbersInWords?: string[]
  /** The only dash, with its blanks; empty: none at all. */
  dashes?: string
  ellipsis?: string
  fullStop?: string
  questionMark?: string
  withoutSigns?: string[]
  forbidden?: string
  /** Patterns that a text must not match, what is wrong with them, and the texts that are exempt. */
  slips?: { pattern: string; fault: string; except?: string[] }[]
}

const folder = join(import.meta.dirname, 'rules')

export function readRules(code: string): Rules {
  return JSON.parse(readFileSync(join(folder, `${code}.json`), 'utf8'))
}

// Rules of style have exceptions: a text that is right all the same stands in a list, with the reason

const acceptedPath = (code: string) => join(folder, `${code}.accepted.tsv`)

export function readAccepted(code: string): Map<string, string> {
  const path = acceptedPath(code)
  if (!existsSync(path)) return new Map()
  const lines = readFileSync(path, 'utf8').split('\n').filter(Boolean)
  return new Map(lines.map(line => line.split('\t') as [string, string]))
}

export function writeAccepted(code: string, accepted: Map<string, string>): void {
  if (accepted.size === 0 && !existsSync(acceptedPath(code))) return
  writeFileSync(acceptedPath(code), [...accepted].map(([key, why]) => `${key}\t${why}\n`).join(''))
}
