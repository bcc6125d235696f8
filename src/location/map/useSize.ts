import { useCallback, useState } from 'react'
import type { LayoutChangeEvent } from 'react-native'
import type { Size } from './region'

/** Of a map that isn't laid out yet. */
export const ASSUMED_WIDTH = 360

/** The size of a view; nothing by nothing until it is laid out. */
export function useSize(): [Size, (event: LayoutChangeEvent) => void] {
  const [size, setSize] = useState<Size>({ width: 0, height: 0 })
  const onLayout = useCallback(({ nativeEvent }: LayoutChangeEvent) => {
    const { width, height } = nativeEvent.layout
    setSize(now => (now.width === width && now.height === height ? now : { width, height }))
  }, [])
  return [size, onLayout]
}
