import { addressesAt } from '../platform/location'
import type { Point } from '../services/records/common'
import { keepPlace } from './placeCache'

const countries = new Map<string, string | null>()

/** Two capitals; null when the phone can't tell. Never fails. */
export async function countryCodeOf({ lat, lng }: Point): Promise<string | null> {
  const key = `${lat.toFixed(1)},${lng.toFixed(1)}`
  const known = countries.get(key)
  if (known !== undefined) return known
  try {
    const [address] = await addressesAt({ lat, lng })
    const code = address?.isoCountryCode ?? ''
    const country = /^[a-z]{2}$/i.test(code) ? code.toUpperCase() : null
    keepPlace(countries, key, country)
    return country
  } catch {
    return null // nothing was learnt about the place
  }
}
