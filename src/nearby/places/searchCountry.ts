import { countryCodeOf } from '../../location/countryCodeOf'
import { getCurrentCoords } from '../../location/position'
import { preferredLocales } from '../../platform/locale'
import { api } from '../../services/api'

/** Two capitals; null for whatever is no code of a country. */
export function normalizeCountry(value: unknown): string | null {
  const code = typeof value === 'string' ? value.trim() : ''
  return /^[a-z]{2}$/i.test(code) ? code.toUpperCase() : null
}

export function pickSearchCountry(first: unknown, second: unknown): string | null {
  return normalizeCountry(first) ?? normalizeCountry(second)
}

async function find(): Promise<string | null> {
  const { coords } = await getCurrentCoords()
  const country =
    (await countryCodeOf(coords)) ??
    (await api.ipLocation().then(
      ({ country }) => country,
      () => null,
    ))
  return pickSearchCountry(country, preferredLocales()[0]?.region)
}

let answer: Promise<string | null> | null = null

/** Where places are searched. The first answer holds until the app starts anew. */
export function searchCountry(): Promise<string | null> {
  answer ??= find().catch(() => null)
  return answer
}
