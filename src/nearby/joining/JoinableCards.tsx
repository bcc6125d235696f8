import { View, type ViewProps } from 'react-native'
import type { Id } from '../../services/records/common'
import { useClosings } from '../../ui/openWindows'
import { useRowsMoved } from '../../ui/useRowsMoved'

export interface JoinableCardsProps extends Pick<ViewProps, 'onLayout' | 'style' | 'children'> {
  ids: readonly Id[]
}

/**
 * Around the cards of activities that can be asked to join: a double tap that sends a request isn't meant for the one
 * below its window. It stands by itself, since they are too much to draw anew with each window that closes.
 */
export function JoinableCards({ ids, style, ...view }: JoinableCardsProps) {
  const untouchable = useRowsMoved([...ids, String(useClosings())])
  // else the phone takes all of them off the screen for that moment
  return <View collapsable={false} {...view} style={[style, untouchable]} />
}
