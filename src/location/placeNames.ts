import { useEffect, useState } from 'react'
import { currentLanguage } from '../i18n/i18n'
import { type Address, addressesAt } from '../platform/location'
import { placesApi } from '../services/api'
import type { Point } from '../services/records/common'
import { onComeback } from '../ui/comeback'
import { keepPlace } from './placeCache'

/** Null: the server knows the place and has no name for it. */
const names = new Map<string, string | null>()
const lookups = new Map<string, Promise<string | null>>()

/** To about 100 m: within it one name will do. */
const roughly = (degrees: number) => Math.round(degrees * 1000) / 1000
const keyOf = ({ lat, lng }: Point, language: string) => `${language}:${roughly(lat)},${roughly(lng)}`

export function addressLabel(address: Address): string | null {
  const { street, district, name, streetNumber, city, subregion } = address
  const parts = [street ?? district ?? (name === streetNumber ? null : name), city ?? subregion]
  const said = parts.map(part => part?.trim()).filter(Boolean)
  return [...new Set(said)].join(', ') || null
}

async function lookUp(at: Point, language: string, key: string): Promise<string | null> {
  const [address] = await addressesAt(at).catch(() => [])
  const name = address && addressLabel(address)
  if (name) {
    keepPlace(names, key, name)
    return name
  }
  const reply = await placesApi.reverse(at.lat, at.lng, language).catch(() => null)
  if (reply) keepPlace(names, key, reply.label ?? null) // without a reply the next one to ask may be luckier
  return reply?.label ?? null
}

/** Street and city, or the like; null when the place has no name. */
export async function reverseGeocode(coords: Point, language: string): Promise<string | null> {
  const key = keyOf(coords, language)
  const known = names.get(key)
  if (known !== undefined) return known
  const running = lookups.get(key)
  if (running) return running
  const at = { lat: roughly(coords.lat), lng: roughly(coords.lng) }
  const lookup = lookUp(at, language, key).finally(() => lookups.delete(key))
  lookups.set(key, lookup)
  return lookup
}

/** What is known already; undefined when it isn't. */
export function peekLocationName(coords: Point, language: string): string | null | undefined {
  return names.get(keyOf(coords, language))
}

/** Null until the name is there. */
export function useLocationName(
  coords: { lat?: number | null; lng?: number | null } | null | undefined,
): string | null {
  const language = currentLanguage()
  const lat = coords?.lat ?? null
  const lng = coords?.lng ?? null
  const key = lat === null || lng === null ? null : keyOf({ lat, lng }, language)
  const [found, setFound] = useState<{ key: string; name: string | null } | null>(null)
  // biome-ignore lint/correctness/useExhaustiveDependencies: a step within the same place changes nothing
  useEffect(() => {
    if (key === null || lat === null || lng === null) return
    let here = true
    const ask = () =>
      void reverseGeocode({ lat, lng }, language).then(name => {
        if (here) setFound({ key, name })
      })
    ask()
    const stop = onComeback(() => {
      if (!names.has(key)) ask() // there may have been no connection
    })
    return () => {
      here = false
      stop()
    }
  }, [key])
  if (key === null) return null
  return (found?.key === key ? found.name : names.get(key)) ?? null
}
