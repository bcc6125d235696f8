/**
 * Writes the names of countries for the phone, whose engine has none. Run it again, with `npx node
 * scripts/regionNames.ts`, when a language is enabled.
 */
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { ENABLED_LANGUAGES } from '../src/i18n/languages.ts'
import { root } from './run.ts'

const letters = [...'ABCDEFGHIJKLMNOPQRSTUVWXYZ']
const NO_COUNTRIES = /^(AA|Q[M-Z]|X[A-JL-Z]|ZZ|EU|EZ|UN)$/

const codes = letters
  .flatMap(first => letters.map(second => first + second))
  .filter(code => !NO_COUNTRIES.test(code) && new Intl.Locale(`und-${code}`).region === code)

function namesIn(language: string): Record<string, string> {
  const names = new Intl.DisplayNames(language, { type: 'region', fallback: 'none' })
  return Object.fromEntries(codes.flatMap(code => [[code, names.of(code)]]).filter(([, name]) => name))
}

const table = Object.fromEntries(ENABLED_LANGUAGES.map(language => [language, namesIn(language)]))
writeFileSync(join(root, 'src/platform/regionNames.json'), `${JSON.stringify(table, null, 2)}\n`)
