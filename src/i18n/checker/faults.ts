/*
 * Finds what is wrong with a catalogue of translated texts by holding it against the English
 * entries and the rules of its language. catalogueFaults is the way in: it reports unknown keys
 * and a wrong order, hands each known text to textFaults, and lets togetherFaults compare texts
 * with one another. textFaults collects bare messages from small helpers, adds the key, and marks
 * those that are a matter of style. Absent texts are no faults; missingKeys lists them separately.
 * Filling in texts relies on textFaults as well, so a stricter rule here also leaves more texts
 * unfilled.
 */
import { type Entry, type Language, RIGHT_TO_LEFT_MARK } from './language.ts'
import type { Rules } from './rules.ts'
import { isPattern, placeholdersOf, type Texts, withoutPlaceholders } from './texts.ts'
import { filledFaults } from './values.ts'

export interface Fault {
  key: string
  /**
   * Reads on after the key, as in "common.path: is empty".
   */
  fault: string
  /** A matter of style, which a text may break for a good reason. */
  style?: boolean
}

/** Joined as they stand, so they bring the blanks between them. */
export const CONSENT = ['termsPrefix', 'termsLink', 'and', 'privacyLink', 'termsSuffix'].map(
  piece => `legal.modal.${piece}`,
)
/**
 * These may begin or end with a blank, and cleaned doesn't trim them. Whether the consent pieces
 * join well is checked in togetherFaults, once all of them are there.
 */
export const JOINED = new Set(['dm.you', ...CONSENT])

/** Lists the characters that are allowed, so its signs are no punctuation. */
const CHARACTERS = 'errors.invalid_characters'

/** "7-Zip" between words that run from the right: without the marks it reads "Zip-7". */
const HELD_NAME = /\u2066\d[^\u2066-\u2069]*\u2069/g

/** English shortens its months without a full stop, most languages with one. */
const MONTHS = 'birthDate.monthsShort.'

/**
 * A code that isn't listed counts as Latin. The names go into \p{sc=…} as they are, so one that
 * Unicode doesn't know makes the building of the expression throw.
 */
const SCRIPTS: Record<string, string> = {
  ar: 'Arabic',
  ur: 'Arabic',
  bg: 'Cyrillic',
  ru: 'Cyrillic',
  uk: 'Cyrillic',
  el: 'Greek',
  hi: 'Devanagari',
  bn: 'Bengali',
  zh: 'Han',
}

const escaped = (text: string) => text.replace(/[.*+?^${}()|[\]\\]/g, '\\$&')
/**
 * Splitting "a…b…" at … gives three pieces, hence two times.
 */
const timesIn = (text: string, part: string) => text.split(part).length - 1
const excerpt = (text: string) => (text.length > 60 ? `${text.slice(0, 60)}…` : text)

/** What is wrong with a text, taken alone. */
export function textFaults(language: Language, entry: Entry, text: string): Fault[] {
  const { key } = entry
  // A settled text only has to match exactly. The other checks are skipped, so it may break the
  // rules, as an English text that is kept does.
  if (entry.settled !== undefined) {
    return text === entry.settled ? [] : [{ key, fault: `is settled: "${excerpt(entry.settled)}"` }]
  }
  if (entry.legal && text === entry.english) return [] // not translated yet
  if (text.trim() === '') return [{ key, fault: 'is empty' }]

  // Firm faults are reported whatever has been accepted. A reason in language.accepted silences
  // the whole group of style below, not a single rule of it.
  const firm = [
    ...placeholderFaults(entry, text),
    ...characterFaults(language, entry, text),
    ...productFaults(language, entry, text),
    ...heldFaults(language, entry, text),
  ]
  const style = language.accepted.has(key)
    ? []
    : [
        ...valueFaults(language.rules, entry, text),
        ...wordFaults(language, entry, text),
        ...numberFaults(language, entry, text),
        ...signFaults(language, entry, text),
        ...quoteFaults(language.rules, entry, text),
      ]
  return [...firm.map(fault => ({ key, fault })), ...style.map(fault => ({ key, fault, style: true }))]
}

function placeholderFaults(entry: Entry, text: string): string[] {
  const faults: string[] = []
  const has = placeholdersOf(text)
  const wanted = placeholdersOf(entry.english)
  // The forms of a plural may differ from English about the number. English says "1 member", but
  // the Russian form one also serves 21 and so has to show {{count}}. Where the count is free, it
  // is taken out of both sets, so neither having it nor lacking it is a fault.
  if (entry.form) {
    if (entry.count === 'shown') wanted.add('{{count}}')
    if (entry.count === 'left out') wanted.delete('{{count}}')
    if (entry.count === 'free') {
      wanted.delete('{{count}}')
      has.delete('{{count}}')
    }
  }
  const lacks = [...wanted].filter(name => !has.has(name))
  const strays = [...has].filter(name => !wanted.has(name))
  if (lacks.length > 0) faults.push(`lacks ${lacks.join(', ')}`)
  if (strays.length > 0) faults.push(`has ${strays.join(', ')}, which doesn't belong here`)
  // With the right placeholders taken out, a brace that is left belongs to a broken one, such as
  // {x}. In i18next, $t( would begin a nested text.
  if (/[{}]|\$t\(/.test(withoutPlaceholders(text))) faults.push('has a brace that is no placeholder')
  return faults
}

function valueFaults({ valuesInOrder }: Rules, { english }: Entry, text: string): string[] {
  if (!valuesInOrder) return []
  const [wanted, has] = [placeholdersOf(english), placeholdersOf(text)]
  // Compares just the names that both texts have, so a lost placeholder isn't reported a second
  // time as a wrong order. "{{to}}, no {{from}}" gives "{{to}}, {{from}}" against English's
  // "{{from}}, {{to}}".
  const order = [...wanted].filter(name => has.has(name)).join(', ')
  return order === [...has].filter(name => wanted.has(name)).join(', ')
    ? []
    : [`has to keep the order ${order}`]
}

function characterFaults({ code, rules }: Language, { key }: Entry, text: string): string[] {
  const faults: string[] = []
  if (text !== text.normalize('NFC')) faults.push('has letters that are not composed (NFC)')
  if (!JOINED.has(key) && text !== text.trim()) faults.push('begins or ends with a blank')
  if (/ {2}/.test(text)) faults.push('has two blanks in a row')
  if (/[\u00A0\u2000-\u200B\u202F\u2060\uFEFF]/.test(text)) faults.push('has a blank that is no plain space')
  // The marks around a held name are allowed, so such names are cut out before the search.
  if (/[\u200E\u061C\u202A-\u202E\u2066-\u2069]/.test(text.replace(HELD_NAME, ''))) {
    faults.push('has a direction mark')
  }
  // Gives -1 without a mark and 0 for one at the start; anything higher is a mark further in, even
  // if the first is right.
  if (text.lastIndexOf(RIGHT_TO_LEFT_MARK) > 0) faults.push('has a right-to-left mark that is not its first')
  if (text.startsWith(RIGHT_TO_LEFT_MARK) !== needsMark(code, rules, key, text)) {
    faults.push(
      text.startsWith(RIGHT_TO_LEFT_MARK)
        ? 'needs no right-to-left mark'
        : 'needs a right-to-left mark at its start',
    )
  }
  const forbidden = [...new Set(text)].filter(letter => rules.forbidden?.includes(letter))
  if (forbidden.length > 0 && key !== CHARACTERS) faults.push(`must not have ${forbidden.join(' ')}`)
  return faults
}

/** The mark keeps a text on the right whose first letter, or first value, runs from the left. */
export function needsMark(code: string, rules: Rules, key: string, text: string): boolean {
  if (code !== 'ar' && code !== 'ur') return false
  // A key in both lists gets the mark, since this one is asked first.
  if (rules.alsoMarked?.includes(key)) return true
  if (rules.unmarked?.includes(key)) return false
  // Leaves the mark out of the question, so the answer is the same before and after it is put in;
  // cleaned asks before, characterFaults after.
  const first = text.replace(RIGHT_TO_LEFT_MARK, '')
  // Urdu needs the mark unless the text starts with a sign of the Arabic script. Arabic needs it
  // only before a brace, a digit, a Latin letter or an opening quotation mark. A text that starts
  // with → is therefore marked in Urdu, but not in Arabic.
  return code === 'ur' ? !/^\p{sc=Arabic}/u.test(first) : /^([{\p{Nd}\p{sc=Latin}]|["«“])/u.test(first)
}

function productFaults({ code, rules }: Language, { key, english, legal }: Entry, text: string): string[] {
  const faults: string[] = []
  const short = /mevra(?!ndo)/gi
  const keepsShort = code === 'bn'
  // Outside Bengali, a short name in English counts as the full one, because the translation has
  // to write it out.
  const name = keepsShort ? /Mevrando/g : /Mevrando|mevra(?!ndo)/g
  const times = rules.productTimes?.[key] ?? english.match(name)?.length ?? 0
  const has = timesIn(text, 'Mevrando')
  // A legal text may repeat the name more or less often than English, but must not drop it or
  // bring it in.
  if (legal ? has > 0 !== times > 0 : has !== times) faults.push(`names Mevrando ${has} times, not ${times}`)
  const shorts = keepsShort ? (english.match(short)?.length ?? 0) : 0
  if ((text.match(short)?.length ?? 0) !== shorts) {
    faults.push(shorts > 0 ? 'lacks the short name mevra' : 'has the short name mevra')
  }
  // Takes the letters that hang on the name, with an apostrophe or hyphen before them: "Mevrandoй"
  // gives "й". A Han letter is no ending, as Chinese puts no blank between words.
  for (const [, ending = ''] of text.matchAll(/Mevrando((?:['’-]?(?!\p{sc=Han})[\p{L}\p{M}]+)?)/gu)) {
    // A "-" in productEndings allows whatever word follows a hyphen.
    const joined = ending.startsWith('-') ? '-' : ending
    if (ending && !rules.productEndings.includes(joined)) faults.push(`joins "${ending}" to Mevrando`)
  }
  return faults
}

function heldFaults({ rules }: Language, { key, english }: Entry, text: string): string[] {
  const lower = text.toLowerCase()
  // Pieces are found in capitals or small letters, as they may open a sentence; the names below
  // have to match exactly.
  const pieces = (rules.holds?.[key] ?? []).filter(piece => !lower.includes(piece.toLowerCase()))
  const names = ['Google', 'Apple', 'QR'].filter(
    name => english.includes(name) && !text.includes(name) && !rules.translatedNames?.includes(name),
  )
  return [...pieces, ...names].map(piece => `lacks "${piece}"`)
}

/** Words left in English, letters of another script, and a wrong form of address. */
function wordFaults({ code, rules }: Language, entry: Entry, text: string): string[] {
  const { key, english, early } = entry
  const faults: string[] = []
  const words = withoutPlaceholders(english).match(/\p{L}+/gu)?.length ?? 0
  // A short text may rightly be the same in both languages, so outside the early ones it takes
  // more than three words to count as untranslated. "Settings → About · version 3" has just three
  // and is caught as early.
  if (text.replace(RIGHT_TO_LEFT_MARK, '') === english && (early || words > 3)) {
    return ['is still the English text']
  }

  const script = SCRIPTS[code] ?? 'Latin'
  const own = new RegExp(`\\p{sc=${script}}`, 'u')
  // Latin letters pass here, since names are written with them, and so does a letter that English
  // has in the same text.
  const foreign = [...new Set(text.match(/\p{L}/gu))].filter(
    letter => !own.test(letter) && !/[\p{sc=Latin}\p{sc=Common}]/u.test(letter) && !english.includes(letter),
  )
  if (foreign.length > 0) faults.push(`has letters of another script: ${foreign.join(' ')}`)
  if (words > 3 && !own.test(text)) faults.push(`isn't in ${rules.name}`)
  if (/\p{sc=Latin}[\p{sc=Cyrillic}\p{sc=Greek}]|[\p{sc=Cyrillic}\p{sc=Greek}]\p{sc=Latin}/u.test(text)) {
    faults.push('mixes two scripts within a word')
  }

  const slips = (rules.polite?.includes(key) ? [] : (rules.otherAddress ?? [])).filter(word => {
    // Han is written without blanks, so a word is looked for anywhere. Elsewhere no letter may
    // touch it: "вас" is found in "Для вас", not in "квас". \b wouldn't do, as it knows just the
    // ASCII letters.
    const whole = script === 'Han' ? word : `(?<![\\p{L}\\p{M}])${escaped(word)}(?![\\p{L}\\p{M}])`
    const named = /^\p{Lu}/u.test(word) // as a capital tells German "Sie" from "sie"
    return new RegExp(whole, named ? 'u' : 'iu').test(text)
  })
  if (slips.length > 0) faults.push(`addresses the user with "${slips.join('", "')}"`)
  return faults
}

function numberFaults({ rules }: Language, entry: Entry, text: string): string[] {
  const faults: string[] = []
  const latin = (from: string) =>
    rules.digits ? from.replace(/./gu, sign => `${digitOf(rules.digits!, sign) ?? sign}`) : from
  let translated = latin(withoutPlaceholders(text))
  let original = withoutPlaceholders(entry.english)
  // Both sides lose their separators, so that the comparison below sees one number: with a blank
  // for thousands, "2,000" and "2 000" both become 2000 instead of falling apart into 2 and 000.
  // The loop runs over the string as it was at the start, so changing original within it does no
  // harm.
  for (const [grouped] of original.matchAll(/\d{1,3}(,\d{3})+/g)) {
    const plain = grouped.replaceAll(',', '')
    const wanted = grouped.replaceAll(',', rules.thousands)
    if (!translated.includes(wanted)) faults.push(`has to write ${grouped} as ${wanted}`)
    original = original.replace(grouped, plain)
    translated = translated.replace(wanted, plain)
  }
  // These may be written as words or left out, so they are not compared. The others are compared
  // as sets: how often a number occurs doesn't matter.
  const words = ['0', '1', '2', ...(rules.numbersInWords ?? [])]
  const numbers = (from: string) => [...new Set(from.match(/\d+/g))].filter(number => !words.includes(number))
  const wanted = numbers(original)
  const has = numbers(translated)
  const lacks = wanted.filter(number => !has.includes(number))
  const strays = has.filter(number => !wanted.includes(number))
  // A number with the wrong separator would turn up here again in pieces, so these two wait until
  // the grouping is right.
  if (faults.length === 0 && lacks.length > 0) faults.push(`lacks the number ${lacks.join(', ')}`)
  if (faults.length === 0 && strays.length > 0) faults.push(`has the number ${strays.join(', ')}`)

  if (rules.digits) {
    // Looks at the text as written, because translated has had its digits turned into 0 to 9
    // already.
    const free = withoutPlaceholders(text).replace(/[A-Za-z]+\d+/g, '') // as in MP4
    const western = /\d/.test(free)
    const own = [...free].some(sign => digitOf(rules.digits!, sign) !== undefined)
    const keeps = rules.latinDigits?.includes(entry.key)
    if (western && own) faults.push('mixes two kinds of digits')
    else if (keeps && own) faults.push('keeps the digits 0 to 9')
    else if (entry.early && !keeps && western) faults.push(`takes the digits ${rules.digits}`)
  }
  return faults
}

/**
 * The place of a sign is its value, so digits has to run from zero to nine: in "০১২৩৪৫৬৭৮৯", ৭
 * stands at 7. The answer 0 is a digit too, so callers have to test for undefined.
 */
function digitOf(digits: string, sign: string): number | undefined {
  const digit = digits.indexOf(sign)
  return digit < 0 ? undefined : digit
}

/** Dashes, ellipses, arrows and the like, and the mark at the end. */
function signFaults({ code, rules }: Language, entry: Entry, text: string): string[] {
  const { key, english } = entry
  const faults: string[] = []
  const compare = (name: string, part: string) => {
    const [has, wanted] = [timesIn(text, part), timesIn(english, part)]
    if (has !== wanted) faults.push(`has ${has} ${name}, not ${wanted}`)
  }
  if (text.includes('...')) faults.push('writes … as three full stops')
  compare('…', '…')
  compare('" · "', ' · ')
  compare('" • "', ' • ')
  compare('line breaks', '\n')
  // Each … has to be part of the longer form: with " …" as the rule, "Nalaganje…" has none of
  // those but one …, which is a fault.
  if (rules.ellipsis && timesIn(text, rules.ellipsis) !== timesIn(text, '…')) {
    faults.push(`takes a blank before …`)
  }

  const turned = code === 'ar' || code === 'ur'
  // Takes the symbols outside ASCII. They are sorted, since words may stand in another order, and
  // ← counts as → where the text runs from the right.
  const signs = (from: string) =>
    (from.match(/[^\P{S}\p{ASCII}]/gu) ?? []).map(sign => (turned && sign === '←' ? '→' : sign)).sort()
  if (!rules.withoutSigns?.includes(key) && `${signs(text)}` !== `${signs(english)}`) {
    faults.push(`has the signs "${signs(text).join(' ')}", not "${signs(english).join(' ')}"`)
  }

  if (rules.dashes !== undefined) {
    const dash = rules.dashes.trim()
    // Right dashes are removed, and any dash left over is wrong. Without a dash in the rule
    // nothing is removed; a dash without blanks must not touch one; otherwise the dash goes
    // together with its blanks, so " – " remains where " — " is due.
    const right = !dash ? /^$/ : rules.dashes === dash ? new RegExp(`(?<! )${dash}(?! )`, 'g') : rules.dashes
    if (/[–—]/.test(text.replaceAll(right instanceof RegExp ? new RegExp(right, 'g') : right, ''))) {
      faults.push(dash ? `writes a dash only as "${rules.dashes}"` : 'has a dash; this language takes none')
    }
  }

  const wanted = endMark(english, { ...rules, fullStop: '.', questionMark: '?' })
  const has = endMark(text, rules)
  // A shortened unit after a number or placeholder, such as "5 мин.", may bring its own full stop
  // where English ends without a mark.
  const isUnit = /\.$/.test(has) && wanted === '' && /[}\d]\s\S{1,9}\.$/u.test(text)
  const isMonth = has === '.' && key.startsWith(MONTHS)
  const isHeld = rules.holds?.[key]?.some(piece => /\.$/.test(piece) && text.endsWith(piece))
  if (has !== wanted && !isUnit && !isMonth && !isHeld && key !== CHARACTERS) {
    faults.push(wanted ? `has to end with ${markIn(rules, wanted)}` : `ends with "${text.at(-1)}"`)
  }
  for (const { pattern, fault, except } of rules.slips ?? []) {
    if (key !== CHARACTERS && !except?.includes(key) && new RegExp(pattern, 'u').test(text))
      faults.push(fault)
  }
  return faults
}

const FULL_WIDTH: Record<string, string> = { '！': '!', '：': ':' }

/** In English's signs. A bracket or a quotation mark counts as none: words may stand in another order. */
function endMark(text: string, { fullStop = '.', questionMark = '?' }: Rules): string {
  const last = text.trim().at(-1) ?? ''
  if (last === fullStop) return '.'
  if (last === questionMark) return '?'
  const mark = FULL_WIDTH[last] ?? last
  // A full stop or question mark that isn't this language's own must not pass for the right one:
  // where । is due, "." gives "another .", which never equals English's mark.
  if (mark === '.' || mark === '?') return `another ${mark}`
  return '…!:,;'.includes(mark) ? mark : ''
}

function markIn(rules: Rules, mark: string): string {
  // The way back from English's sign to the language's own, for the message: "." becomes । in
  // Hindi.
  return (mark === '.' && rules.fullStop) || (mark === '?' && rules.questionMark) || mark
}

const QUOTES = /["„“”«»‹›‚‘‛「」『』]/g

function quoteFaults(rules: Rules, { key }: Entry, text: string): string[] {
  if (key === CHARACTERS) return []
  const faults: string[] = []
  const pair = rules.straightQuotes?.includes(key) ? ['"', '"'] : rules.quotes
  const [open = '', close = ''] = pair.map(mark => mark.trim())
  const found = text.match(QUOTES) ?? []
  // Marks have to open and close in turn, and in pairs. Quotation within quotation therefore
  // fails, even with the right marks.
  if (found.some((mark, place) => mark !== (place % 2 === 0 ? open : close)) || found.length % 2 > 0) {
    faults.push(`quotes as ${pair[0]}so${pair[1]}`)
  } else if (
    timesIn(text, pair[0]!) !== timesIn(text, open) ||
    timesIn(text, pair[1]!) !== timesIn(text, close)
  ) {
    faults.push(`takes a blank inside the quotation marks: ${pair[0]}so${pair[1]}`)
  }
  // Works both ways: a key in curlyApostrophe has to have ’, and the others must not.
  if (text.includes('’') !== Boolean(rules.curlyApostrophe?.includes(key))) {
    faults.push(text.includes('’') ? "takes ' as its apostrophe" : 'takes ’ as its apostrophe')
  }
  return faults
}

/** What is wrong with a catalogue: its order, its texts, and how they go together. */
export function catalogueFaults(language: Language, texts: Texts): Fault[] {
  const { entries } = language
  const unknown = [...texts.keys()].filter(key => !entries.has(key))
  return [
    ...unknown.map(key => ({ key, fault: 'is no text of this catalogue' })),
    ...orderFaults(language, texts),
    ...[...texts].flatMap(([key, text]) => {
      const entry = entries.get(key)
      return entry ? textFaults(language, entry, text) : []
    }),
    ...togetherFaults(language, texts),
  ]
}

function orderFaults({ entries }: Language, texts: Texts): Fault[] {
  // the forms of a family may stand in any order
  const place = (keys: Iterable<string>) =>
    [...new Set([...keys].map(key => entries.get(key)?.family ?? key))].filter(Boolean)
  const has = place([...texts.keys()].filter(key => entries.has(key)))
  // Keys that the catalogue lacks are left out, so a gap doesn't shift what follows. Both lists
  // then hold the same places, and just the first difference is reported, since one moved text
  // displaces many.
  const wanted = place([...entries.keys()].filter(key => texts.has(key)))
  const first = has.findIndex((key, index) => key !== wanted[index])
  return first < 0 ? [] : [{ key: has[first]!, fault: "isn't where English has it" }]
}

/** Faults between texts that are right each for itself. */
export function togetherFaults(language: Language, texts: Texts): Fault[] {
  const { rules, entries } = language
  const faults: Fault[] = []
  for (const entry of entries.values()) {
    const text = texts.get(entry.key)
    const other = entry.form && rules.repeats?.[entry.form]
    const repeated = other && texts.get(`${entry.family}_${other}`)
    if (text === undefined || repeated === undefined || entry.settled !== undefined) continue
    // The linking word is allowed, not demanded: with di, both "{{count}} di membri" and
    // "{{count}} membri" repeat "{{count}} membri".
    const linked = rules.linkingWord && text.replace(`{{count}} ${rules.linkingWord} `, '{{count}} ')
    if (text !== repeated && linked !== repeated) {
      faults.push({ key: entry.key, fault: `has to repeat the text of _${other}` })
    }
  }

  const consent = CONSENT.map(key => texts.get(key))
  // Each piece may be right alone and still double a blank where two meet, which shows only when
  // they are joined.
  if (consent.every(piece => piece !== undefined) && / {2}/.test(consent.join(''))) {
    faults.push({ key: CONSENT[0]!, fault: `joins to "${consent.join('')}", with two blanks in a row` })
  }
  return [...faults, ...filledFaults(language, texts), ...sharedFaults(language, texts)]
}

/**
 * Checks both ways: one English text must not get two translations, and two English texts must not
 * share one. The first entry with a text is the measure for later ones, so the fault falls on the
 * later key. Forms, texts that aren't early and exempt keys neither get a fault nor serve as a
 * measure.
 */
function sharedFaults({ rules, entries, accepted }: Language, texts: Texts): Fault[] {
  if (!rules.sharedTexts) return []
  const { except } = rules.sharedTexts
  const faults: Fault[] = []
  const byEnglish = new Map<string, Entry>()
  const byText = new Map<string, Entry>()
  for (const entry of entries.values()) {
    const text = texts.get(entry.key)
    const exempt = except.includes(entry.key) || accepted.has(entry.key)
    if (!entry.early || entry.form || text === undefined || exempt) continue
    const alike = byEnglish.get(entry.english)
    if (alike && texts.get(alike.key) !== text) {
      faults.push({ key: entry.key, fault: `has to be the text of ${alike.key}, as in English`, style: true })
    }
    const same = byText.get(text)
    if (same && same.english !== entry.english) {
      faults.push({ key: entry.key, fault: `must not be the text of ${same.key}`, style: true })
    }
    if (!alike) byEnglish.set(entry.english, entry)
    if (!same) byText.set(text, entry)
  }
  return faults
}

/** Texts that the app still shows in English. */
export function missingKeys({ entries }: Language, texts: Texts): string[] {
  return [...entries.values()]
    .filter(({ key, legal, english }) => {
      const text = texts.get(key)
      // textFaults passes over a legal text that is still English, so this is where it comes to
      // light.
      return text === undefined || (legal && text === english && !isPattern(english))
    })
    .map(entry => entry.key)
}
