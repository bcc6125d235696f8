// @vitest-environment node
import { expect, test } from 'vitest'
import { catalogueFaults, missingKeys } from './faults'
import { fillIn } from './fill'
import { languageOf } from './language'
import type { Rules } from './rules'
import type { Texts } from './texts'

/**
 * The order of the keys counts as much as the texts: RIGHT follows it, because a catalogue that
 * departs from it gets a fault. Object.entries and Map both keep string keys such as these in the
 * order written.
 */
const english = new Map(
  Object.entries({
    'common.save': 'Save',
    'common.loading': 'Loading…',
    'common.welcome': 'Welcome to Mevrando',
    'common.greeting': 'Hi {{name}}, here is what happens near you today.',
    'common.limit': 'Up to 2,000 people in 7 days',
    'common.path': 'Settings → About · version 3',
    'common.lines': 'Topics I love\nto talk about',
    'common.ask': 'What do you want to do?',
    'common.google': 'Continue with Google',
    'common.quoted': 'Called "Single"',
    'common.hidden': 'Hidden in English too, for everybody who reads it',
    'birthDate.monthsShort.m1': 'Jan',
    'join.save': 'Save',
    'join.members_one': '1 member',
    'join.members_other': '{{count}} members',
    'join.shared_zero': 'Nothing together yet',
    'join.shared_one': '1 activity together',
    'join.shared_other': '{{count}} activities together',
    'dm.you': 'You: ',
    'dm.range': '{{from}}–{{to}}',
    'dm.quiet': 'Quiet from {{from}} until {{to}}',
    'legal.terms.sections.0.title': '1. About these terms and about us',
  }),
)

/**
 * Russian does use ы; it is forbidden here to try out that rule, so RIGHT has to do without it.
 * The word вас is a wrong form of address except in common.ask, which polite lets through.
 */
const RULES: Rules = {
  name: 'Russian',
  settledThrough: 'common',
  forms: ['one', 'few', 'many', 'other'],
  repeats: { other: 'few' },
  english: ['common.hidden'],
  sameAsEnglish: [],
  texts: { 'common.save': 'Сохранить' },
  legalDocuments: 'own language',
  address: 'informal',
  polite: ['common.ask'],
  otherAddress: ['вас'],
  productEndings: [],
  quotes: ['«', '»'],
  thousands: ' ',
  dashes: ' — ',
  forbidden: 'ы',
}
/**
 * An override replaces a whole field, since the spread is shallow: a new texts or repeats drops
 * the old one. No reason is accepted here, so faults of style are reported too.
 */
const russian = (changes: Partial<Rules> = {}) =>
  languageOf('ru', { ...RULES, ...changes }, new Map(), english)

/**
 * Has to stay free of faults, because the rows below change one text of it and look for what that
 * causes. Some texts pass through an exception: янв. may end with a full stop as a month, dm.you
 * may end with a blank, and members_one shows {{count}} where English writes 1. The forms of
 * join.shared are left out for the test of missing keys.
 */
const RIGHT: Texts = new Map(
  Object.entries({
    'common.save': 'Сохранить',
    'common.loading': 'Загрузка…',
    'common.welcome': 'Привет от Mevrando',
    'common.greeting': 'Привет, {{name}}! Это рядом — сегодня.',
    'common.limit': 'До 2 000 человек за 7 дней',
    'common.path': 'Настройки → О нас · версия 3',
    'common.lines': 'Люблю\nговорить',
    'common.ask': 'Что у вас в планах?',
    'common.google': 'Войти через Google',
    'common.quoted': 'Зовётся «Один»',
    'common.hidden': 'Hidden in English too, for everybody who reads it',
    'birthDate.monthsShort.m1': 'янв.',
    'join.save': 'Сохранить',
    'join.members_one': '{{count}} участник',
    'join.members_few': '{{count}} участника',
    'join.members_many': '{{count}} участников',
    'join.members_other': '{{count}} участника',
    'dm.you': 'Я: ',
    'dm.range': '{{from}}–{{to}}',
    'dm.quiet': 'Тихо с {{from}} до {{to}}',
    'legal.terms.sections.0.title': '1. О нас',
  }),
)

test('a right text has no fault; what is missing is only listed', () => {
  expect(catalogueFaults(russian(), RIGHT)).toEqual([])
  // The forms of the language come in its own order, then the zero form, which is wanted although
  // RULES.forms doesn't name it: English has a text for it.
  expect(missingKeys(russian(), RIGHT)).toEqual([
    'join.shared_one',
    'join.shared_few',
    'join.shared_many',
    'join.shared_other',
    'join.shared_zero',
  ])
  // A legal text that equals the English one counts as not translated yet: no fault, but on the
  // list of missing keys. Copying RIGHT first keeps the change out of the other tests.
  const untranslated = new Map(RIGHT).set('legal.terms.sections.0.title', '1. About these terms and about us')
  expect(catalogueFaults(russian(), untranslated)).toEqual([])
  expect(missingKeys(russian(), untranslated)).toContain('legal.terms.sections.0.title')
})

// The last column is a piece of the message. A row may cause further faults, which are ignored:
// "Загрузка..." is caught for its three full stops, but also lacks … and ends with the wrong mark.
test.each<[what: string, key: string, text: string, fault: string]>([
  ['a key that English lacks', 'common.gone', 'Нет', 'no text of this catalogue'],
  ['a form that the language lacks', 'join.members_two', 'Два', 'no text of this catalogue'],
  ['another wording of a settled text', 'common.save', 'Записать', 'is settled: "Сохранить"'],
  ['an empty text', 'common.path', ' ', 'is empty'],
  ['a lost placeholder', 'common.greeting', 'Привет!', 'lacks {{name}}'],
  ['a misspelt placeholder', 'common.greeting', '{{name}} {{imya}}.', 'has {{imya}}'],
  ['a broken placeholder', 'common.greeting', 'Привет, {{name}} {x}.', 'no placeholder'],
  ['a form for 1 and 21 that writes 1 out', 'join.members_one', '1 участник', 'lacks {{count}}'],
  ['letters that are not composed', 'common.lines', 'Мои\u0306\nтемы', 'not composed'],
  ['a blank at an end', 'common.ask', 'Что? ', 'begins or ends with a blank'],
  ['a no-break space', 'common.path', 'Настройки\u00A0→ О нас · версия 3', 'no plain space'],
  ['a direction mark', 'common.lines', '\u200FЛюблю\nговорить', 'needs no right-to-left mark'],
  ['a letter that the language lacks', 'common.lines', 'Мы\nлюбим', 'must not have ы'],
  ['the name in other letters', 'common.welcome', 'Привет от Меврандо', 'names Mevrando 0 times, not 1'],
  ['the short name', 'common.welcome', 'Mevrando и mevra', 'has the short name'],
  ['an ending on the name', 'common.welcome', 'Привет от Mevrandoй', 'joins "й" to Mevrando'],
  ['a lost name', 'common.google', 'Войти через Гугл', 'lacks "Google"'],
  ['English left as it was', 'common.path', 'Settings → About · version 3', 'still the English text'],
  ['letters of another script', 'common.lines', 'Люблю\nговорить א', 'letters of another script: א'],
  ['a Latin letter in a Cyrillic word', 'common.lines', 'Люблю\nгoворить', 'mixes two scripts'],
  ['the wrong form of address', 'common.lines', 'Для вас\nтемы', 'addresses the user with "вас"'],
  ['a lost number', 'common.limit', 'До 2 000 человек', 'lacks the number 7'],
  ['another number', 'common.path', 'Настройки → О нас · версия 4', 'lacks the number 3'],
  ["English's way to write thousands", 'common.limit', 'До 2,000 человек за 7 дней', '2,000 as 2 000'],
  ['three full stops', 'common.loading', 'Загрузка...', '… as three full stops'],
  ['a lost arrow', 'common.path', 'Настройки, О нас · версия 3', 'has the signs'],
  ['a lost middle dot', 'common.path', 'Настройки → О нас, версия 3', 'has 0 " · ", not 1'],
  ['a lost line break', 'common.lines', 'Люблю говорить', 'line breaks'],
  ['another dash', 'common.lines', 'Люблю – \nговорить', 'writes a dash only as " — "'],
  ['another mark at the end', 'common.ask', 'Что делать.', 'has to end with ?'],
  ['another kind of quotation marks', 'common.quoted', 'Зовётся "Один"', 'quotes as «so»'],
  ['a curly apostrophe', 'common.lines', 'Люб’лю\nговорить', "takes ' as its apostrophe"],
  [
    'a form that has to repeat another',
    'join.members_other',
    '{{count}} участников',
    'repeat the text of _few',
  ],
])('finds %s', (_, key, text, fault) => {
  // Setting a key that the map already has keeps its place, so such a row causes no fault of order
  // by accident. A new key goes to the end and is reported as unknown.
  const faults = catalogueFaults(russian(), new Map(RIGHT).set(key, text))
  expect(faults).toContainEqual(expect.objectContaining({ key, fault: expect.stringContaining(fault) }))
})

test('finds texts out of order', () => {
  // Taking the key out and adding it last moves it; setting it anew would leave it in its place.
  const { 'common.save': save, ...rest } = Object.fromEntries(RIGHT)
  const faults = catalogueFaults(russian(), new Map([...Object.entries(rest), ['common.save', save!]]))
  // The fault names the first key that stands where another is due, not the one that was moved:
  // common.loading now comes where common.save should.
  expect(faults).toEqual([{ key: 'common.loading', fault: "isn't where English has it" }])
})

// Cases that need another code or other rules than the Russian ones. The code matters by itself
// too: it decides about right-to-left marks and about the script of the letters.
test.each<[what: string, code: string, rules: Partial<Rules>, key: string, text: string, fault: string]>([
  ['a missing mark', 'ar', {}, 'common.greeting', '{{name}} أهلا.', 'needs a right-to-left mark'],
  ['a forbidden sign', 'ur', { forbidden: ',' }, 'common.google', 'Google سے, ابھی', 'must not have ,'],
  [
    'a number where a word is due',
    'ar',
    { formsWithoutCount: ['one'] },
    'join.members_one',
    '{{count}} عضو',
    '{{count}}',
  ],
  [
    'a text for 0 that also serves 10',
    'lv',
    { forms: ['zero', 'one', 'other'] },
    'join.shared_zero',
    'Vēl nekā',
    'lacks {{count}}',
  ],
  [
    'two kinds of digits',
    'bn',
    { digits: '০১২৩৪৫৬৭৮৯' },
    'common.limit',
    '২,000 জন ৭ দিনে',
    'mixes two kinds',
  ],
  [
    'digits of another script',
    'bn',
    { digits: '০১২৩৪৫৬৭৮৯' },
    'common.limit',
    '2,000 জন 7 দিনে',
    'takes the digits',
  ],
  ['no blank before …', 'sl', { ellipsis: ' …' }, 'common.loading', 'Nalaganje…', 'takes a blank before …'],
  ['a missing piece', 'sl', { holds: { 'common.ask': ['danes'] } }, 'common.ask', 'Kaj?', 'lacks "danes"'],
  [
    'a slip of its own',
    'es',
    { slips: [{ pattern: '^[^¿]*\\?', fault: 'opens with ¿' }] },
    'common.ask',
    'Qué?',
    'opens with ¿',
  ],
  [
    'values in another order',
    'lv',
    { valuesInOrder: true },
    'dm.quiet',
    'Klusums līdz {{to}}, no {{from}}',
    'keep the order',
  ],
  ['another full stop', 'hi', { fullStop: '।' }, 'common.greeting', '{{name}}, यहाँ.', 'has to end with ।'],
  [
    'two texts for one of English',
    'fr',
    { texts: {}, settledThrough: 'join', sharedTexts: { except: [] } },
    'join.save',
    'Garder',
    'as in English',
  ],
])('finds %s', (_, code, rules, key, text, fault) => {
  // The row's own rules come last and so win over these defaults.
  const language = languageOf(
    code,
    { ...RULES, forms: ['one', 'other'], repeats: {}, otherAddress: [], thousands: ',', ...rules },
    new Map(),
    english,
  )
  // The row for join.save needs common.save to differ from: both are Save in English, so Garder
  // clashes with Enregistrer. Where a row keeps RULES.texts, common.save is at odds with its
  // settled text, a fault that toContainEqual passes over.
  const faults = catalogueFaults(
    language,
    new Map([
      ['common.save', 'Enregistrer'],
      [key, text],
    ]),
  )
  expect(faults).toContainEqual(expect.objectContaining({ key, fault: expect.stringContaining(fault) }))
})

test('a reason accepts what breaks a rule of style, and nothing else', () => {
  const accepted = new Map([['common.greeting', 'speaks to all of them']])
  const language = languageOf('ru', RULES, accepted, english)
  const faultsOf = (text: string) => catalogueFaults(language, new Map([['common.greeting', text]]))
  // The word вас would be a wrong form of address, a matter of style, so the accepted reason
  // silences it.
  expect(faultsOf('{{name}}, это для вас.')).toEqual([])
  // A lost placeholder is a firm fault, which no reason covers, while вас still goes unreported.
  expect(faultsOf('Это для вас.')).toEqual([{ key: 'common.greeting', fault: 'lacks {{name}}' }])
})

test('what follows from the rules and from other texts is filled in', () => {
  // The form many repeats other, with di between the number and the noun. Emptying texts leaves
  // common.save unsettled, so Salva can stand.
  const italian = languageOf(
    'it',
    {
      ...RULES,
      forms: ['one', 'many', 'other'],
      repeats: { many: 'other' },
      linkingWord: 'di',
      texts: {},
      legalDocuments: 'English',
    },
    new Map(),
    english,
  )
  const texts = new Map([
    ['common.save', 'Salva'],
    ['join.members_other', '{{count}} membri'],
  ])
  fillIn(italian, texts)
  // The map was changed in place. join.save takes Salva because both are Save in English, and
  // "{{count}} membri" gives members_many its "{{count}} di membri". A key for which nothing
  // follows, such as common.welcome, stays out. toEqual ignores the order of keys, so where fillIn
  // puts them isn't checked.
  expect(Object.fromEntries(texts)).toEqual({
    'common.save': 'Salva',
    'common.hidden': english.get('common.hidden'),
    'join.save': 'Salva',
    'join.members_many': '{{count}} di membri',
    'join.members_other': '{{count}} membri',
    'dm.range': '{{from}}–{{to}}',
    'legal.terms.sections.0.title': english.get('legal.terms.sections.0.title'),
  })
})
