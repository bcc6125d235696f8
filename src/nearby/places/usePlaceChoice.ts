import { useEffect, useState } from 'react'
import { placesApi } from '../../services/api'
import type { Destination } from '../../services/records/activities'
import type { DestinationZone } from '../../services/records/common'
import type { PlaceResult } from '../../services/records/places'
import { useRuns } from '../../ui/useRuns'
import { usePlaceSearch } from './usePlaceSearch'

/** With the zone that the user has been warned of, where the place lies in one. */
export type OnPlace = (place: Destination | null, zone: DestinationZone | null) => void

/**
 * The place where people meet, on its way into a form. It belongs to the form and not to its field: that one may be out
 * of sight while a place is looked up.
 */
export function usePlaceChoice(value: Destination | null, onChange: OnPlace) {
  const search = usePlaceSearch()
  /** Whether the user has to be warned of it is being asked. */
  const [checked, setChecked] = useState<Destination | null>(null)
  const [warned, setWarned] = useState<{ place: Destination; zone: DestinationZone } | null>(null)
  const begin = useRuns()

  const drop = () => {
    begin()
    search.clear()
    setChecked(null)
    setWarned(null)
  }

  // biome-ignore lint/correctness/useExhaustiveDependencies: a place that came from elsewhere stands in for the user's own
  useEffect(() => {
    if (value) drop()
  }, [value])

  const unsettled = () => {
    if (checked || warned) return 'picked'
    if (value || !search.text.trim()) return null
    return search.isEmpty ? 'notFound' : 'typed'
  }
  return {
    value,
    search,
    checked,
    zone: warned?.zone ?? null,
    /** Not in `value` yet, and lost to whoever sends the form now. */
    unsettled: unsettled(),

    async pick({ name, lat, lng }: PlaceResult): Promise<void> {
      const isNewest = begin()
      search.clear()
      const place = { name, lat, lng }
      setChecked(place)
      // without an answer the server still asks for what it wants when the activity is published
      const reply = await placesApi.zone(lat, lng).catch(() => null)
      if (!isNewest()) return
      setChecked(null)
      if (reply?.zone) setWarned({ place, zone: reply.zone })
      else onChange(place, null)
    },
    accept(zone: DestinationZone): void {
      if (warned) onChange(warned.place, zone)
      setWarned(null)
    },
    refuse: () => setWarned(null),
    /** Gives up what isn't in `value` yet: it was for something else. */
    drop,
    clear(): void {
      drop()
      onChange(null, null)
    },
  }
}

export type PlaceChoice = ReturnType<typeof usePlaceChoice>
