import { useIsFocused } from 'expo-router'
import { type EffectCallback, useEffect, useRef } from 'react'
import { useComebacks } from './comeback'

/**
 * Loads for a screen: whenever it comes to the front, and while it is there, whenever the app comes back. It loads again
 * when `load` is another function, so `useCallback` keeps it; what it gives ends it, as with an effect. With `quietly`
 * nobody has asked: what is shown stays, and a failure is not told.
 */
export function useFresh(load: (quietly: boolean) => ReturnType<EffectCallback>): void {
  const focused = useIsFocused()
  const comeback = useComebacks()
  const seen = useRef({ focused: false, comeback })
  useEffect(() => {
    const quietly = seen.current.focused && seen.current.comeback !== comeback
    seen.current = { focused, comeback }
    return focused ? load(quietly) : undefined
  }, [focused, comeback, load])
}
