import { expect, test } from 'vitest'
import { filterPackages, type PackageLicense } from './packages'

const of = (name: string, license: string): PackageLicense => ({
  name,
  license,
  version: '1.0.0',
  author: null,
  text: null,
})
const packages = [of('@a/limits', 'ISC'), of('b', '(MIT OR Apache-2.0)'), of('c', 'ISC')]

test.each([
  ['  ', ['@a/limits', 'b', 'c']],
  ['Mit', ['@a/limits', 'b']],
  [' isc ', ['@a/limits', 'c']],
  ['gpl', []],
])('%j finds %j', (query, names) => {
  expect(filterPackages(packages, query).map(({ name }) => name)).toEqual(names)
})
