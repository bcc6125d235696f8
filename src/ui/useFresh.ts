import { useIsFocused } from 'expo-router'
import { type EffectCallback, useEffect, useRef, useState } from 'react'
import { onLateChange } from '../services/client'
import { useComebacks } from './comeback'

/**
 * Loads for a screen: whenever it comes to the front, and while it is there, whenever the app comes back. It loads again
 * when `load` is another function, so `useCallback` keeps it; what it gives ends it, as with an effect. With `quietly`
 * nobody has asked: what is shown stays, and a failure is not told.
 */
export function useFresh(load: (quietly: boolean) => ReturnType<EffectCallback>): void {
  const focused = useIsFocused()
  const comeback = useComebacks()
  const [lateChanges, setLateChanges] = useState(0)
  const unasked = comeback + lateChanges // another one whenever it is time to load, though nobody has asked
  const seen = useRef({ focused: false, unasked })
  // what was changed just before may reach the server after this screen has asked. Not below: a load may be a change
  useEffect(() => (focused ? onLateChange(() => setLateChanges(count => count + 1)) : undefined), [focused])
  useEffect(() => {
    const quietly = seen.current.focused && seen.current.unasked !== unasked
    seen.current = { focused, unasked }
    return focused ? load(quietly) : undefined
  }, [focused, unasked, load])
}
