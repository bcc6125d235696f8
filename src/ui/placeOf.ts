import type { GestureResponderEvent, NativeTouchEvent } from 'react-native'

type Place = Partial<Pick<NativeTouchEvent, 'locationX' | 'locationY' | 'pageX' | 'pageY'>>

/** Where a finger or a mouse pressed. Null: it was a key or a screen reader, which can press but not hold. */
export function placeOf({ nativeEvent }: GestureResponderEvent): { x: number; y: number } | null {
  const { locationX, locationY, pageX, pageY, detail }: Place & { detail?: number } = nativeEvent ?? {}
  if (pageX === undefined || pageY === undefined || detail === 0) return null
  return { x: locationX ?? pageX, y: locationY ?? pageY }
}
