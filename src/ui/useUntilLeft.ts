import { useCallback, useState } from 'react'
import { useOnFocus } from './useOnFocus'

/** A state that goes when another screen opens above: a menu or a choice would only be in the way by then. */
export function useUntilLeft<Value>(initial: Value) {
  const [value, setValue] = useState(initial)
  useOnFocus(useCallback(() => () => setValue(initial), [initial]))
  return [value, setValue] as const
}
