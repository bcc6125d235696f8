import { type ReactNode, useDeferredValue } from 'react'

/** For what is not seen at once: it is built when the screen around it stands. */
export function Later({ children }: { children: ReactNode }) {
  return useDeferredValue(true, false) ? children : null
}
