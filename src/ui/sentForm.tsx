import { createContext, type PropsWithChildren, useContext, useEffect, useState } from 'react'

/** Most replies are there sooner, and a form that pales for a moment flickers. */
const CALM_MS = 500

const Sent = createContext({ isSent: false, looksSent: false })

/** Around what a call has taken along: until it is over nothing in there can be changed, since it would not count. */
export function SentForm({ value, children }: PropsWithChildren<{ value: boolean }>) {
  const [isSlow, setSlow] = useState(false)
  useEffect(() => {
    if (!value) return
    const timer = setTimeout(() => setSlow(true), CALM_MS)
    return () => {
      clearTimeout(timer)
      setSlow(false)
    }
  }, [value])
  return <Sent value={{ isSent: value, looksSent: value && isSlow }}>{children}</Sent>
}

/** For each control that changes a form: whether it takes presses, and whether it looks as if it didn't. */
export function useOff(isOff = false): { disabled: boolean; isPale: boolean } {
  const { isSent, looksSent } = useContext(Sent)
  return { disabled: isSent || isOff, isPale: looksSent || isOff }
}
