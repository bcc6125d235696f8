import type { LanguageCode } from '../../i18n/languages'
import { getCurrentCoords } from '../../location/position'
import { api } from '../../services/api'
import { isWithin } from '../../services/isWithin'
import type { SeasonalSuggestions } from '../../services/records/activities'
import { createStore } from '../../services/store'

const FRESH_MS = 10 * 60_000
export const NO_SUGGESTIONS: SeasonalSuggestions = { ideas: [], presets: [], daylight: 'day' }

interface Kept {
  at: number
  suggestions: SeasonalSuggestions
}

/** By language, since the presets are texts of the server's. */
export const keptSuggestions = createStore<Partial<Record<LanguageCode, Kept>>>({})
const running = new Set<LanguageCode>()

/** Without what can't be shown. */
function readable({ ideas, presets, weather, daylight }: Partial<SeasonalSuggestions>): SeasonalSuggestions {
  return {
    ideas: ideas ?? [],
    presets: (presets ?? []).filter(preset => preset.label && typeof preset.description === 'string'),
    ...(weather && { weather }),
    daylight: daylight ?? NO_SUGGESTIONS.daylight,
  }
}

export async function refreshSuggestions(language: LanguageCode): Promise<void> {
  const last = keptSuggestions.get()[language]
  if (running.has(language) || (last && isWithin(FRESH_MS, last.at, Date.now()))) return
  running.add(language)
  try {
    const { coords } = await getCurrentCoords()
    const suggestions = readable(await api.seasonalSuggestions(coords.lat, coords.lng, language))
    keptSuggestions.set({ ...keptSuggestions.get(), [language]: { at: Date.now(), suggestions } })
  } catch {
    // the old ones are better than none
  } finally {
    running.delete(language)
  }
}
