import { useEffect, useState } from 'react'
import { countryCodeOf } from '../../location/countryCodeOf'
import { preferredLocales } from '../../platform/locale'
import { lastKnownFix, locationPermission } from '../../platform/location'
import { api } from '../../services/api'
import { policeNumber } from './policeNumber'

const FIX_MAX_AGE_MS = 6 * 60 * 60 * 1000
/** Until the country is known: most of our users are in Israel. */
const HOME_EMERGENCY_NUMBER = '100'

/** From a place, not from the phone's settings. */
let located: string | null = null

async function countryOfFix(): Promise<string | null> {
  const { granted } = await locationPermission() // asking for it is not worth a question
  const fix = granted ? await lastKnownFix(FIX_MAX_AGE_MS) : null
  return fix && countryCodeOf({ lat: fix.lat, lng: fix.lng })
}

async function countryOfAddress(): Promise<string | null> {
  const { country } = await api.ipLocation()
  return country || null
}

/** Where the user is, for numbers to call. Never fails. */
export async function currentCountry(): Promise<string | null> {
  if (located) return located
  const found = (await countryOfFix().catch(() => null)) ?? (await countryOfAddress().catch(() => null))
  if (found) located = found
  return found ?? preferredLocales()[0]?.region ?? null
}

/** Null until the answer is there. */
export function useCurrentCountry(): string | null {
  const [country, setCountry] = useState(located)
  useEffect(() => {
    let here = true
    void currentCountry().then(found => {
      if (here) setCountry(found)
    })
    return () => {
      here = false
    }
  }, [])
  return country
}

export function emergencyNumber(country: string | null): string {
  return country ? policeNumber(country) : HOME_EMERGENCY_NUMBER
}

export function useEmergencyNumber(): string {
  return emergencyNumber(useCurrentCountry())
}
