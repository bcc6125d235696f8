import { useWindowDimensions } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { isRightToLeft } from '../platform/direction'

/** What a phone on its side has beside the app, over which the app is drawn: the camera, and the system's buttons. */
export function useSides(): { start: number; end: number } {
  const { left, right } = useSafeAreaInsets()
  return isRightToLeft() ? { start: right, end: left } : { start: left, end: right }
}

const LOW = 480

/** On a phone on its side, or in half a screen: what stands beside something else takes no height. */
export const useIsLow = () => useWindowDimensions().height < LOW
