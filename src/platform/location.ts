import {
  getCurrentPositionAsync,
  getForegroundPermissionsAsync,
  getLastKnownPositionAsync,
  Accuracy as Level,
  type LocationObject,
  requestForegroundPermissionsAsync,
  reverseGeocodeAsync,
  watchPositionAsync,
} from 'expo-location'
import type { Permission, Stop } from './once'
import { askInTurn } from './question'

export type Accuracy = 'balanced' | 'high' | 'highest'

export interface Fix {
  lat: number
  lng: number
  /** In metres; a thousand or more when the user allows a rough position alone. */
  accuracy: number | null
  timestamp: number | null
  mocked: boolean
}
export interface Address {
  street: string | null
  district: string | null
  name: string | null
  streetNumber: string | null
  city: string | null
  subregion: string | null
  isoCountryCode: string | null
}
export interface WatchOptions {
  accuracy: 'balanced' | 'high'
  intervalMs: number
  distanceM: number
}

const GEOCODER_MS = 5000

const LEVELS = { balanced: Level.Balanced, high: Level.High, highest: Level.Highest }

export async function locationPermission(): Promise<Permission> {
  const { granted, canAskAgain } = await getForegroundPermissionsAsync()
  return { granted, canAskAgain }
}

export async function requestLocationPermission(): Promise<Permission> {
  const { granted, canAskAgain } = await askInTurn(requestForegroundPermissionsAsync)
  return { granted, canAskAgain }
}

export async function lastKnownFix(maxAgeMs: number): Promise<Fix | null> {
  const position = await getLastKnownPositionAsync({ maxAge: maxAgeMs })
  return position && fixOf(position)
}

/** May take very long indoors: give it a time limit. Rejects with location switched off. */
export async function currentFix(accuracy: Accuracy): Promise<Fix> {
  return fixOf(
    await getCurrentPositionAsync({ accuracy: LEVELS[accuracy], mayShowUserSettingsDialog: false }),
  )
}

export async function watchFix(
  { accuracy, intervalMs, distanceM }: WatchOptions,
  moved: (fix: Fix) => void,
): Promise<Stop> {
  const watch = await watchPositionAsync(
    {
      accuracy: LEVELS[accuracy],
      timeInterval: intervalMs,
      distanceInterval: distanceM,
      mayShowUserSettingsDialog: false,
    },
    position => moved(fixOf(position)),
  )
  return () => watch.remove()
}

/** In the phone's language, not the app's. A rejection says nothing about the place: keep no "no name" from it. */
export async function addressesAt({ lat, lng }: { lat: number; lng: number }): Promise<Address[]> {
  let timer: ReturnType<typeof setTimeout> | undefined
  // without the network, newer phones never answer
  const tooLate = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new Error('the geocoder does not answer')), GEOCODER_MS)
  })
  const places = await Promise.race([
    reverseGeocodeAsync({ latitude: lat, longitude: lng }),
    tooLate,
  ]).finally(() => clearTimeout(timer))
  return places.map(({ street, district, name, streetNumber, city, subregion, isoCountryCode }) => ({
    street,
    district,
    name,
    streetNumber,
    city,
    subregion,
    isoCountryCode,
  }))
}

function fixOf({ coords, timestamp, mocked = false }: LocationObject): Fix {
  return { lat: coords.latitude, lng: coords.longitude, accuracy: coords.accuracy, timestamp, mocked }
}
