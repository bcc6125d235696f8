/** The clerical part of translating. Run it without arguments: it tells how. */
import { execFileSync } from 'node:child_process'
import { readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import {
  catalogueFaults,
  type Fault,
  missingKeys,
  textFaults,
  togetherFaults,
} from '../src/i18n/checker/faults.ts'
import { cleaned, fillIn, likeness, repeatedKey } from '../src/i18n/checker/fill.ts'
import { countsOf, type Entry, type Language, languageOf } from '../src/i18n/checker/language.ts'
import { writeAccepted } from '../src/i18n/checker/rules.ts'
import { flatten, type Texts } from '../src/i18n/checker/texts.ts'
import { SUPPORTED_LANGUAGES } from '../src/i18n/languages.ts'
import { en } from '../src/i18n/locales/en.ts'
import { he } from '../src/i18n/locales/he.ts'
import { alone, readCatalogue, writeCatalogue } from './catalogueFile.ts'
import { root } from './run.ts'

const HELP = `Translating the app, one language at a time. <code> is the language's: lv, ar, uk …

  translate.ts <code>                 how far it is, and what holds for the language
  translate.ts <code> todo            the next texts to translate, as many as fit a screen
  translate.ts <code> todo errors     those of a section, or of a key that begins so
  translate.ts <code> put <file>      takes translated texts from a file, or from the standard input
  translate.ts <code> show errors     the texts that are there; without a section, all of them
  translate.ts <code> check           everything that is wrong
  translate.ts <code> changed <commit>   texts whose English has changed since then, to be looked at again
  translate.ts fill [<code> …]        after English has changed: brings in what is settled, takes out what
                                      no longer fits

  --all      with todo: everything that is left, to be read once before the first word is chosen
  --hebrew   with todo and show: the Hebrew text too, which often tells what English leaves open
  --english  with show: the English text too
  --tenth    with show: every tenth text, for a second reader

How it goes
  todo prints a line for each text: its key, a tab, the English. Send back the same lines with your text in
  place of the English:

    translate.ts lv put <<'END'
    errors.generic	Kaut kas nogāja greizi. Mēģini vēlreiz.
    errors.rate_limited	Pārāk daudz pieprasījumu īsā laikā. Pēc brīža mēģini vēlreiz.
    END

  Good lines are written at once, whatever is wrong with others. Each refused one is named with the reason:
  put it right and send it again, alone. A text that is there already is replaced. The order of lines doesn't
  matter; lines that begin with # are passed over. Then ask for todo again, until nothing is left.

What you write
  {{name}}   a value. Keep each of them, spelt so. In some languages they keep English's order (the overview
             says so); elsewhere they stand where the sentence needs them.
  \\n         a line break
  _one, _few …   forms of a text that depends on a count. todo says which numbers each is for. All forms that
             it lists are needed. A form for several numbers always shows {{count}}.
  Blanks at the ends count only in dm.you and in the pieces of legal.modal that are joined to a sentence. One
  blank or tab after the key separates; what follows is the text.

What is done for you
  Texts that are settled, or stay English, patterns without words, forms that repeat another one, and texts
  that English has twice ("also" names the other places; if one of them needs other words, send its own line).
  Right-to-left marks, composed letters and the kind of apostrophe are put right by themselves.

When a text is right all the same
  Rules of style have exceptions, such as a plural that speaks to several people. Send those lines alone, with
  the reason:  translate.ts lv put --accept "speaks to the whole group" <<'END' …
  Placeholders, names and settled texts have none.
`

const SLICES = [
  ['common', 'errors'],
  ['activeIntent', 'activitiesTab'],
  ['liveMap', 'a11y'],
  ['lab', 'capture'],
] as const
const SCREEN = 20_000

const english = flatten(en)
const hebrew = flatten(he)
const sections = Object.keys(en)
const sectionOf = (key: string) => key.split('.')[0]!

// What is left to do

/** Missing texts that somebody has to write; the others follow from them. */
function toWrite(language: Language, texts: Texts): Entry[] {
  const seen = new Set<string>()
  return missingKeys(language, texts)
    .map(key => language.entries.get(key)!)
    .filter(entry => {
      const group = likeness(language, entry)
      if (repeatedKey(language, entry) || seen.has(group)) return false
      seen.add(group)
      return true
    })
}

function sliceOf({ key, legal }: Entry): number {
  if (legal) return SLICES.length
  const place = sections.indexOf(sectionOf(key))
  return SLICES.findIndex(([, last]) => place <= sections.indexOf(last))
}

function overview(language: Language, texts: Texts): string {
  const { code, rules } = language
  const left = toWrite(language, texts)
  const slices = [...SLICES.map(slice => slice.join(' to ')), 'legal documents'].map((name, slice) => {
    const count = left.filter(entry => sliceOf(entry) === slice).length
    return `  ${name}: ${count === 0 ? 'nothing' : count}`
  })
  const terms = Object.entries(rules.terms ?? {}).map(([word, term]) => `${word} = ${term}`)
  const faults = catalogueFaults(language, texts).length
  return [
    `${rules.name}: ${left.length} texts to write`,
    ...slices,
    `Address: ${rules.address}.${rules.polite ? ' Texts marked "polite" take the polite form.' : ''}`,
    ...(terms.length > 0 ? [`Words: ${terms.join(', ')}`] : []),
    `Quotation marks: ${rules.quotes.join('so')}  Thousands: 2${rules.thousands}000`,
    ...(rules.valuesInOrder ? ["Values: in English's order"] : []),
    `Forms: ${formsOf(language)}`,
    ...(faults > 0 ? [`${faults} faults: translate.ts ${code} check`] : []),
  ].join('\n')
}

function formsOf({ code, rules }: Language): string {
  return rules.forms
    .map(form => {
      const linked = rules.linkingWord
        ? `, with "${rules.linkingWord}" before the noun (where none follows the number, send its line too)`
        : ''
      if (rules.repeats?.[form]) return `_${form} repeats _${rules.repeats[form]} by itself${linked}`
      const counts = countsOf(code, rules, form)
      return `_${form} for ${counts.slice(0, 7).join(', ')}${counts.length > 7 ? '…' : ''}`
    })
    .join('; ')
}

function todo(language: Language, texts: Texts, wanted: string[], options: Set<string>): string {
  const left = toWrite(language, texts)
    .filter(entry => isWanted(entry.key, wanted))
    .sort((a, b) => sliceOf(a) - sliceOf(b))
  if (left.length === 0) return 'Nothing is left to write.'
  const lines = [`# Forms: ${formsOf(language)}`]
  let size = 0
  let shown = 0
  for (const entry of left) {
    const notes = notesOn(language, texts, entry)
    if (options.has('--hebrew') && hebrew.has(entry.key))
      notes.push(`Hebrew: ${oneLine(hebrew.get(entry.key)!)}`)
    const block = [...notes.map(note => `# ${note}`), `${entry.key}\t${oneLine(entry.english)}`]
    size += block.join('\n').length
    const isFull = size > SCREEN || sliceOf(entry) !== sliceOf(left[0]!)
    if (isFull && shown > 0 && wanted.length === 0 && !options.has('--all')) break
    lines.push(...block)
    shown += 1
  }
  if (shown < left.length) lines.push(`# ${left.length - shown} more after these`)
  return lines.join('\n')
}

const oneLine = (text: string) => text.replaceAll('\n', '\\n')

const isWanted = (key: string, wanted: string[]) =>
  wanted.length === 0 ||
  wanted.some(part => key === part || key.startsWith(`${part}.`) || key.startsWith(`${part}_`))

function notesOn(language: Language, texts: Texts, entry: Entry): string[] {
  const { rules, entries } = language
  const { key, form, count } = entry
  const notes: string[] = []
  if (rules.polite?.includes(key)) notes.push('polite')
  if (rules.holds?.[key]) notes.push(`has to contain: ${rules.holds[key].join(' | ')}`)
  if (form && count === 'left out' && entry.english.includes('{{count}}')) {
    notes.push('the number is a word or goes without saying: no {{count}}')
  }
  if (form && count === 'shown' && !entry.english.includes('{{count}}')) notes.push('with {{count}}')
  if (rules.latinDigits?.includes(key)) notes.push('with the digits 0 to 9')
  if (rules.withoutSigns?.includes(key)) notes.push('without the arrow or tick')
  if (rules.curlyApostrophe?.includes(key)) notes.push('its apostrophe is ’')
  const group = likeness(language, entry)
  const also = [...entries.values()].filter(
    other =>
      other !== entry &&
      other.settled === undefined &&
      !texts.has(other.key) &&
      likeness(language, other) === group,
  )
  if (also.length > 0) notes.push(`also ${also.map(other => other.key).join(', ')}`)
  const labels = labelsIn(entry.english).map(
    ([label, at]) => `${label} = ${texts.get(at) ?? `the text of ${at}`}`,
  )
  if (labels.length > 0) notes.push(labels.join(', '))
  return notes
}

// Tabs, screens and buttons are called by their labels, and English writes those with a capital

const labels = new Map<string, string>()
for (const [key, text] of english) {
  const isLabel = /^[A-Z][^.?!{:]{3,}$/.test(text) && text.split(' ').length <= 4
  if (isLabel && !labels.has(text) && !/^(activities|ideas|languages|lab|family)\./.test(key))
    labels.set(text, key)
}

function labelsIn(text: string): [label: string, key: string][] {
  const found = [...labels].filter(([label]) =>
    text
      .split(label)
      .slice(0, -1)
      .some((before, index, parts) => {
        const start =
          parts.slice(0, index).join(label).length + (index > 0 ? label.length : 0) + before.length
        const isWord = !/\w$/.test(before) && !/^\w/.test(text.slice(start + label.length))
        return isWord && start > 0 && !/([.!?:•·\n]|^) ?["“(]?$/.test(text.slice(0, start))
      }),
  )
  return found.filter(([label]) => !found.some(([other]) => other !== label && other.includes(label)))
}

// Taking texts in

interface Line {
  key: string
  text: string
}

function linesOf(language: Language, input: string): { lines: Line[]; refused: Fault[] } {
  const lines = new Map<string, Line>()
  const refused: Fault[] = []
  for (const line of input.split(/\r?\n/)) {
    if (line.trim() === '' || line.startsWith('#')) continue
    const [, key = '', typed = ''] = /^\s*(\S+)[\t ]?(.*)$/.exec(line) ?? []
    const entry = language.entries.get(key)
    if (!entry) refused.push({ key, fault: whyUnknown(language, key) })
    else if (typed.trim() === '' && entry.settled !== '')
      refused.push({ key, fault: 'has no text behind it' })
    else lines.set(key, { key, text: entry.settled === '' ? '' : cleaned(language, key, typed) })
  }
  return { lines: [...lines.values()], refused }
}

function whyUnknown({ entries }: Language, key: string): string {
  const family = key.replace(/_(zero|one|two|few|many|other)$/, '')
  const forms = [...entries.values()].filter(entry => entry.family === family).map(entry => `_${entry.form}`)
  return forms.length > 0 ? `has the forms ${forms.join(', ')}` : 'is no key of the catalogue'
}

async function put(language: Language, input: string, why: string | undefined): Promise<string> {
  const texts = await readCatalogue(language.code)
  const before = new Map(texts)
  const { lines, refused } = linesOf(language, input)
  const { accepted, entries } = language
  const taken = new Set<string>()
  for (const { key, text } of lines) {
    const entry = entries.get(key)!
    accepted.delete(key)
    let faults = textFaults(language, entry, text)
    if (why && faults.length > 0 && faults.every(fault => fault.style)) {
      accepted.set(key, why)
      faults = []
    }
    refused.push(...faults)
    if (faults.length > 0) continue
    texts.set(key, text)
    taken.add(key)
  }

  // what was filled in from a text follows it
  for (const key of taken) {
    const [old, group] = [before.get(key), likeness(language, entries.get(key)!)]
    if (old === undefined || old === texts.get(key)) continue
    for (const other of entries.values()) {
      if (taken.has(other.key) || texts.get(other.key) !== old || likeness(language, other) !== group)
        continue
      texts.set(other.key, texts.get(key)!)
    }
  }

  for (const clash of togetherFaults(language, texts).filter(({ key }) => taken.has(key))) {
    if (why && clash.style) {
      accepted.set(clash.key, why)
      continue
    }
    const old = before.get(clash.key)
    if (old === undefined) texts.delete(clash.key)
    else texts.set(clash.key, old)
    taken.delete(clash.key)
    refused.push(clash)
  }
  const filled = fillIn(language, texts)
  writeCatalogue(language, texts)
  writeAccepted(language.code, accepted)

  const consent = [...taken].some(key => key.startsWith('legal.modal.'))
  return [
    ...refused.map(({ key, fault }) => `refused  ${key}: ${fault}`),
    `${taken.size} taken, ${new Set(refused.map(({ key }) => key)).size} refused, ${filled.length} filled in; ` +
      `${toWrite(language, texts).length} left to write`,
    ...(consent ? [`The consent reads: ${consentIn(texts)}`] : []),
  ].join('\n')
}

function consentIn(texts: Texts): string {
  return ['termsPrefix', 'termsLink', 'and', 'privacyLink', 'termsSuffix']
    .map(piece => texts.get(`legal.modal.${piece}`) ?? '…')
    .join('')
}

// Looking at what is there

function show(language: Language, texts: Texts, wanted: string[], options: Set<string>): string {
  const keys = [...language.entries.values()]
    .filter(
      ({ key, settled }) =>
        texts.has(key) && isWanted(key, wanted) && (wanted.length > 0 || settled === undefined),
    )
    .map(entry => entry.key)
  return keys
    .filter((_, index) => !options.has('--tenth') || index % 10 === 5)
    .flatMap(key => [
      ...(options.has('--english') ? [`# ${oneLine(language.entries.get(key)!.english)}`] : []),
      ...(options.has('--hebrew') && hebrew.has(key) ? [`# ${oneLine(hebrew.get(key)!)}`] : []),
      `${key}\t${oneLine(texts.get(key)!)}`,
    ])
    .join('\n')
}

function check(language: Language, texts: Texts): string {
  const faults = catalogueFaults(language, texts).map(({ key, fault }) => `${key}: ${fault}`)
  const missing = missingKeys(language, texts).length
  return [...faults, `${faults.length} faults, ${missing} texts missing`].join('\n')
}

async function changed(language: Language, texts: Texts, commit: string): Promise<string> {
  const source = execFileSync('git', ['show', `${commit}:src/i18n/locales/en.ts`], { cwd: root })
  const copy = join(tmpdir(), `en-${process.pid}.ts`)
  writeFileSync(copy, source)
  const old = flatten((await import(copy)).en)
  rmSync(copy)
  const lines = [...language.entries.values()]
    .filter(({ key, family }) => {
      const [was, is] = [key, `${family}_other`].map(name => old.get(name) !== english.get(name))
      return (was || (family && is)) && texts.has(key) && old.has(family ? `${family}_other` : key)
    })
    .filter(entry => entry.settled === undefined)
    .flatMap(({ key, english: now }) => [
      `# was: ${oneLine(old.get(key) ?? '')}`,
      `# here: ${oneLine(texts.get(key)!)}`,
      `${key}\t${oneLine(now)}`,
    ])
  return lines.join('\n') || 'No English text of this catalogue has changed.'
}

async function fill(code: string): Promise<string> {
  const language = languageOf(code)
  const texts = await readCatalogue(code)
  const filled = new Set(fillIn(language, texts))
  const ordered = new Map([...language.entries.keys(), ...texts.keys()].map(key => [key, texts.get(key)!]))
  for (const [key, text] of ordered) if (text === undefined) ordered.delete(key)
  const stale = catalogueFaults(language, ordered)
  const lines = stale.map(({ key, fault }) => `taken out  ${key}: ${fault}\t${oneLine(texts.get(key)!)}`)
  for (const { key } of stale) texts.delete(key)
  for (const key of fillIn(language, texts)) filled.add(key)
  writeCatalogue(language, texts)
  return [
    ...lines,
    `${code}: ${filled.size} filled in, ${toWrite(language, texts).length} left to write`,
  ].join('\n')
}

const CODES: string[] = SUPPORTED_LANGUAGES.filter(code => code !== 'he' && code !== 'en')

async function answer(args: string[]): Promise<string> {
  const why = args.includes('--accept') ? args.splice(args.indexOf('--accept'), 2)[1] : undefined
  const options = new Set(args.filter(arg => arg.startsWith('--')))
  const [code = '', command = '', ...rest] = args.filter(arg => !arg.startsWith('--'))
  if (code === '' || options.has('--help')) return HELP
  if (code === 'fill') {
    const codes = command ? [command, ...rest] : CODES
    return (await Promise.all(codes.map(one => alone(one, () => fill(one))))).join('\n')
  }
  if (!CODES.includes(code)) throw new Error(`"${code}" is none of ${CODES.join(', ')}`)

  const language = languageOf(code)
  if (command === 'put') {
    const input = readFileSync(rest[0] ?? 0, 'utf8')
    return alone(code, () => put(language, input, why))
  }
  const texts = await readCatalogue(code)
  if (command === '') return overview(language, texts)
  if (command === 'todo') return todo(language, texts, rest, options)
  if (command === 'show') return show(language, texts, rest, options)
  if (command === 'check') return check(language, texts)
  if (command === 'changed' && rest[0]) return changed(language, texts, rest[0])
  throw new Error(`What is "${command}"? Without arguments the script says what it can do.`)
}

try {
  console.log(await answer(process.argv.slice(2)))
} catch (error) {
  console.error((error as Error).message)
  process.exitCode = 1
}
