import { mkdirSync, renameSync, rmdirSync, statSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import type { Language } from '../src/i18n/checker/language.ts'
import { flatten, type Texts, type Tree } from '../src/i18n/checker/texts.ts'
import { root } from './run.ts'

const pathOf = (code: string) => join(root, 'src/i18n/locales', `${code}.ts`)

export async function readCatalogue(code: string): Promise<Texts> {
  return flatten((await import(pathOf(code)))[code] as Tree)
}

/** In English's order, whatever the order of the texts. */
export function writeCatalogue({ code, entries }: Language, texts: Texts): void {
  const tree: Branch = new Map()
  for (const key of entries.keys()) {
    const text = texts.get(key)
    if (text === undefined) continue
    const path = key.split('.')
    const last = path.pop()!
    let branch = tree
    for (const step of path) {
      const next = (branch.get(step) as Branch) ?? new Map()
      branch.set(step, next)
      branch = next
    }
    branch.set(last, text)
  }
  const making = `${pathOf(code)}.${process.pid}`
  writeFileSync(making, `export const ${code} = ${source(tree)}\n`)
  renameSync(making, pathOf(code)) // whoever reads meanwhile finds a whole file
}

type Branch = Map<string, Branch | string>

function source(value: Branch | string, indent = '', list = false): string {
  if (typeof value === 'string') return quoted(value)
  if (value.size === 0) return '{}'
  const inner = `${indent}  `
  const lines = [...value].map(([key, child]) => {
    const name = list ? '' : `${/^([A-Za-z_]\w*|\d+)$/.test(key) ? key : quoted(key)}: `
    return `${inner}${name}${source(child, inner, key === 'sections')},\n`
  })
  return `${list ? '[' : '{'}\n${lines.join('')}${indent}${list ? ']' : '}'}`
}

function quoted(text: string): string {
  const quote = text.includes("'") && !text.includes('"') ? '"' : "'"
  const escaped = text
    .replaceAll('\\', '\\\\')
    .replaceAll('\n', '\\n')
    .replace(/[\u200F\u2066\u2069]/g, mark => `\\u${mark.charCodeAt(0).toString(16).toUpperCase()}`) // they would not be seen
    .replaceAll(quote, `\\${quote}`)
  return quote + escaped + quote
}

const STALE_MS = 10_000

/** One at a time for a language, so that of two who read and write its catalogue none loses texts. */
export async function alone<T>(code: string, action: () => Promise<T>): Promise<T> {
  const lock = join(tmpdir(), `mevrando-texts-${code}`)
  while (!taken(lock)) await wait(50)
  try {
    return await action()
  } finally {
    rmdirSync(lock)
  }
}

function taken(lock: string): boolean {
  try {
    mkdirSync(lock)
    return true
  } catch {
    const since = statSync(lock, { throwIfNoEntry: false })?.mtimeMs ?? Date.now()
    if (Date.now() - since > STALE_MS) rmdirSync(lock) // left behind by a run that was ended
    return false
  }
}
