import { useIsFocused } from 'expo-router'
import { type EffectCallback, useEffect } from 'react'

/**
 * Runs an effect whenever the screen comes to the front, and its end when it goes. The router's own `useFocusEffect`
 * misses the first time for the first tab and for the tabs' layout. `effect` must stay the same function.
 */
export function useOnFocus(effect: EffectCallback): void {
  const focused = useIsFocused()
  useEffect(() => (focused ? effect() : undefined), [focused, effect])
}
