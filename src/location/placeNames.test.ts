import { beforeEach, expect, test, vi } from 'vitest'
import type { Address } from '../platform/location'

const HERE = { lat: 32.1, lng: 34.8 }
const nowhere: Address = {
  street: null,
  district: null,
  name: null,
  streetNumber: null,
  city: null,
  subregion: null,
  isoCountryCode: null,
}

/** After a restart, on a phone that knows no addresses. */
async function fresh() {
  vi.resetModules()
  const { placesApi } = await import('../services/api')
  const names = await import('./placeNames')
  const { countryCodeOf } = await import('./countryCodeOf')
  const phone = globalThis.__platform
  phone.set('location', { permission: { granted: true, canAskAgain: true, answer: true }, address: null })
  const reverse = vi.spyOn(placesApi, 'reverse')
  return { ...names, countryCodeOf, reverse, phone }
}

beforeEach(() => localStorage.clear())

test.each<[string, Partial<Address>, string | null]>([
  ['street and city', { street: 'Dizengoff', city: 'Tel Aviv' }, 'Dizengoff, Tel Aviv'],
  ['the same twice', { street: 'Jaffa ', city: 'Jaffa' }, 'Jaffa'],
  ['a house without a street', { name: '12', streetNumber: '12', city: 'Ashdod' }, 'Ashdod'],
  ['a village', { district: 'Old Town', name: 'Church', subregion: 'Galilee' }, 'Old Town, Galilee'],
  ['nothing', { name: '' }, null],
])('the name of a place: %s', async (_, address, expected) => {
  const { addressLabel } = await fresh()
  expect(addressLabel({ ...nowhere, ...address })).toBe(expected)
})

test('twenty cards at one place ask for its name once, in each language', async () => {
  const { reverseGeocode, peekLocationName, reverse } = await fresh()
  reverse.mockImplementation(async (_lat, _lng, language) => ({ label: `Pier (${language})` }))
  const nearby = (i: number) => ({ lat: HERE.lat + i / 100_000, lng: HERE.lng })
  const names = await Promise.all(Array.from({ length: 20 }, (_, i) => reverseGeocode(nearby(i), 'en')))
  expect(new Set(names)).toEqual(new Set(['Pier (en)']))
  expect(peekLocationName(HERE, 'en')).toBe('Pier (en)')
  expect(await reverseGeocode(HERE, 'he')).toBe('Pier (he)')
  expect(reverse).toHaveBeenCalledTimes(2)
})

test('no reply is no answer; a place without a name is asked about once', async () => {
  const { reverseGeocode, reverse } = await fresh()
  reverse.mockRejectedValueOnce(new Error('offline')).mockResolvedValue({})
  for (let i = 0; i < 3; i++) expect(await reverseGeocode(HERE, 'en')).toBeNull()
  expect(reverse).toHaveBeenCalledTimes(2)
})

test('a country has two capitals, and a phone that may not look it up has learnt nothing', async () => {
  const { countryCodeOf, phone } = await fresh()
  const refused = { granted: false, canAskAgain: false, answer: false }
  phone.set('location', { permission: refused, address: { ...nowhere, isoCountryCode: 'il' } })
  expect(await countryCodeOf(HERE)).toBeNull()
  phone.set('location', { permission: { ...refused, granted: true } })
  expect(await countryCodeOf(HERE)).toBe('IL')
  phone.set('location', { address: { ...nowhere, isoCountryCode: 'ISR' } })
  expect(await countryCodeOf({ lat: 10, lng: 10 })).toBeNull()
})
