import { JOINED, needsMark, textFaults } from './faults.ts'
import { type Entry, type Language, RIGHT_TO_LEFT_MARK } from './language.ts'
import type { Texts } from './texts.ts'

/** As the catalogue has it, of a text that somebody typed: what needs no thought is put right. */
export function cleaned({ code, rules }: Language, key: string, typed: string): string {
  let text = typed
    .replaceAll('\\n', '\n')
    .normalize('NFC')
    .replace(/[\u00A0\u2009\u202F]/g, ' ')
    .replace(/[\u200B\u200E\u200F\u2060\uFEFF]/g, '')
  text = rules.curlyApostrophe?.includes(key) ? text.replaceAll("'", '’') : text.replaceAll('’', "'")
  if (!JOINED.has(key)) text = text.trim()
  return needsMark(code, rules, key, text) ? RIGHT_TO_LEFT_MARK + text : text
}

/** The texts that English has only once have one here too, unless the user is spoken to in another way. */
export function likeness({ rules }: Language, { key, form, count, english }: Entry): string {
  if (rules.sharedTexts?.except.includes(key)) return key
  return [form, form && count, rules.polite?.includes(key), english].join('|')
}

export function repeatedKey({ rules }: Language, { family, form }: Entry): string | undefined {
  const other = form && rules.repeats?.[form]
  return other && `${family}_${other}`
}

/** Puts in what follows from the rules and from the texts that are there. Gives the keys that were filled in. */
export function fillIn(language: Language, texts: Texts): string[] {
  const { rules, entries } = language
  const filled: string[] = []
  const put = (key: string, text: string | undefined) => {
    if (text === undefined || texts.get(key) === text) return
    texts.set(key, text)
    filled.push(key)
  }

  for (const { key, settled, legal, english } of entries.values()) {
    if (settled !== undefined) put(key, settled)
    else if (legal && !texts.has(key)) put(key, english) // a document is shown whole
  }

  const english = new Set(rules.english)
  const alike = new Map<string, string>()
  for (const entry of entries.values()) {
    const text = texts.get(entry.key)
    const group = likeness(language, entry)
    if (text !== undefined && !entry.legal && !english.has(entry.key) && !alike.has(group))
      alike.set(group, text)
  }
  for (const entry of entries.values()) {
    const text = alike.get(likeness(language, entry))
    if (text === undefined || texts.has(entry.key)) continue
    if (textFaults(language, entry, text).length === 0) put(entry.key, text)
  }

  for (const entry of entries.values()) {
    const other = repeatedKey(language, entry)
    const text = other && texts.get(other)
    if (!text || entry.settled !== undefined) continue
    const linked = text.replace(/\{\{count\}\} (?=\p{L})/u, `{{count}} ${rules.linkingWord} `)
    const has = texts.get(entry.key)
    if (!rules.linkingWord) put(entry.key, text)
    else if (has !== text && has !== linked) put(entry.key, linked)
  }
  return filled
}
