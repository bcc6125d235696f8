import { useEffect, useRef, useState } from 'react'
import { currentLanguage } from '../../i18n/i18n'
import { placesApi } from '../../services/api'
import type { PlaceResult } from '../../services/records/places'
import { useRuns } from '../../ui/useRuns'
import { searchCountry } from './searchCountry'

export const PLACE_SEARCH_DEBOUNCE_MS = 350
export const PLACE_SEARCH_MIN_CHARS = 2

interface Found {
  places: PlaceResult[]
  /** The last search gave nothing to choose from. */
  isEmpty: boolean
  /** It got no answer. */
  failed: boolean
}

const NOTHING: Found = { places: [], isEmpty: false, failed: false }

const isPlace = ({ name, lat, lng }: Partial<PlaceResult>) =>
  Boolean(name) && Number.isFinite(lat) && Number.isFinite(lng)

/** Asks once the user pauses. What was found stays until something else is. */
export function usePlaceSearch() {
  const [text, setText] = useState('')
  const [found, setFound] = useState(NOTHING)
  const [isSearching, setIsSearching] = useState(false)
  const begin = useRuns()
  const pause = useRef<ReturnType<typeof setTimeout>>(undefined)
  useEffect(() => {
    void searchCountry() // the first search would else wait for the phone's position
    return () => clearTimeout(pause.current)
  }, [])

  async function search(wanted: string, isNewest: () => boolean): Promise<void> {
    const country = await searchCountry()
    if (!isNewest()) return
    const reply = await placesApi.search(wanted, currentLanguage(), country).catch(() => null)
    if (!isNewest()) return
    const places = (reply?.results ?? []).filter(isPlace)
    setFound({ places, isEmpty: places.length === 0, failed: reply === null })
    setIsSearching(false)
  }

  const wanted = text.trim()
  return {
    text,
    /** Something has been asked for: `found` or the search belongs to it. */
    isAsked: wanted.length >= PLACE_SEARCH_MIN_CHARS,
    isSearching,
    ...found,

    type(next: string): void {
      setText(next)
      clearTimeout(pause.current)
      const isNewest = begin() // whatever is on its way was for another text
      const asked = next.trim()
      const isAsked = asked.length >= PLACE_SEARCH_MIN_CHARS
      setIsSearching(isAsked)
      if (isAsked) pause.current = setTimeout(() => void search(asked, isNewest), PLACE_SEARCH_DEBOUNCE_MS)
    },
    clear(): void {
      clearTimeout(pause.current)
      begin()
      setText('')
      setFound(NOTHING)
      setIsSearching(false)
    },
  }
}
