import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { READ_MS } from './useTwoTap'

/**
 * For what comes by itself: what stands there once somebody can have meant to press it, until then what stood there
 * before. Undefined: nothing yet.
 */
export function useSeen<Shown>(shown: Shown): Shown | undefined {
  const [seen, setSeen] = useState<Shown>()
  useEffect(() => {
    const timer = setTimeout(() => setSeen(shown), READ_MS)
    return () => clearTimeout(timer)
  }, [shown])
  return seen
}

/** Last in a view, it takes the presses that were meant for something else. Android would leave it out: it draws nothing. */
export const Shield = () => <View collapsable={false} style={StyleSheet.absoluteFill} />

/** Last in what a press has opened: the second half of a double tap would choose something there, or close it again. */
export const Opening = () => (useSeen(true) ? null : <Shield />)
