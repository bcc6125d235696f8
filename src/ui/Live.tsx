import { View, type ViewProps } from 'react-native'

/**
 * What changes in it is read aloud. A phone leaves out a view that draws nothing, and its `aria-live` with it. It reads
 * all that is inside, with each change and when it comes: nothing for a form or the rows of a list.
 */
export function Live(props: ViewProps) {
  return <View aria-live="polite" collapsable={false} {...props} />
}
