import { useState } from 'react'
import { View, type ViewProps } from 'react-native'
import { READS_NEW_REGIONS } from '../platform/accessibility'

/**
 * What changes in it is read aloud. A phone leaves out a view that draws nothing, and its `aria-live` with it. It reads
 * all that is inside, with each change and when it comes: nothing for a form or the rows of a list.
 */
export function Live(props: ViewProps) {
  return <View aria-live="polite" collapsable={false} {...props} />
}

/**
 * The `aria-live` of a value that everybody can look up, and that is news only once it is another one: else a phone
 * would read each of them aloud when their screen opens.
 */
export function useLiveOnceChanged(value: string): 'polite' | 'off' {
  const [first, setFirst] = useState(READS_NEW_REGIONS ? value : null)
  if (first !== null && first !== value) setFirst(null)
  return first === null ? 'polite' : 'off'
}
