import { useCallback, useMemo } from 'react'
import { currentLanguage } from '../../i18n/i18n'
import type { SeasonalSuggestions } from '../../services/records/activities'
import { useFresh } from '../../ui/useFresh'
import { type Idea, orderIdeas } from '../kinds/ideas'
import { keptSuggestions, NO_SUGGESTIONS, refreshSuggestions } from './suggestions'

/** What the server suggests right now; the last of it while there is nothing newer. */
export function useSuggestions(): SeasonalSuggestions {
  const language = currentLanguage()
  useFresh(useCallback(() => void refreshSuggestions(language), [language]))
  return keptSuggestions.use()[language]?.suggestions ?? NO_SUGGESTIONS
}

/** In the order that suits the day. */
export function useQuickIdeas({ ideas }: SeasonalSuggestions): Idea[] {
  return useMemo(() => orderIdeas(ideas.map(({ id }) => id)), [ideas])
}
