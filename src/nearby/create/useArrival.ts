import { useLocalSearchParams, useNavigation } from 'expo-router'
import { useEffect, useRef } from 'react'

/** How other screens open this one. */
export interface Arrival {
  mode?: string
  /** An activity type. */
  idea?: string
  /** A friend who has wished for it. */
  for_wish_of?: string
  /** An activity to repeat. */
  again?: string
}

/**
 * Hands over what the screen was opened with, once: the screen stays for as long as the app runs, and the same
 * activity may be repeated a second time.
 */
export function useArrival(take: (arrival: Arrival) => void): void {
  const parameters = useLocalSearchParams()
  const [mode, idea, for_wish_of, again] = [
    parameters.mode,
    parameters.idea,
    parameters.for_wish_of,
    parameters.again,
  ].map(value => (typeof value === 'string' ? value : undefined)) // a link may name one twice
  const navigation = useNavigation<{ setParams(changes: Arrival): void }>()
  const latest = useRef(take)
  useEffect(() => {
    latest.current = take
  })
  useEffect(() => {
    if (!mode && !idea && !for_wish_of && !again) return
    latest.current({ mode, idea, for_wish_of, again })
    // not the router's: that one writes into whichever tab is in front by then
    navigation.setParams({ mode: undefined, idea: undefined, for_wish_of: undefined, again: undefined })
  }, [mode, idea, for_wish_of, again, navigation])
}
