import type { Point } from '../services/records/common'

export async function countryCodeOf(_point: Point): Promise<string | null> {
  return null
}
