import { type ComponentRef, useCallback, useRef, useState } from 'react'
import { type LayoutChangeEvent, useWindowDimensions, type View } from 'react-native'
import { useOnFocus } from './useOnFocus'

const LOOK_MS = 150

export interface NearRows {
  /** How many are drawn at first: they should fill a screen. */
  first: number
  /** What one of them usually adds to the height; measured as soon as there are some. */
  height: number
}

/**
 * For a long list inside a screen that scrolls: how much of it is drawn, which is what lies down to two screens away.
 * The others keep their room, so that nothing moves when they come.
 */
export function useNearRows(total: number, { first, height }: NearRows) {
  const rest = useRef<ComponentRef<typeof View>>(null)
  const { height: screen } = useWindowDimensions()
  const [count, setCount] = useState(first)
  const [each, setEach] = useState(height)
  const measured = useRef(0)
  const left = Math.max(0, total - count)
  const room = left * each

  useOnFocus(
    useCallback(() => {
      if (room === 0) return
      const look = () =>
        rest.current?.measureInWindow((_x, y) => {
          const missing = 2 * screen - y
          if (missing > 0 && y + room > -screen) setCount(count + Math.ceil(missing / each))
        })
      const timer = setInterval(look, LOOK_MS)
      return () => clearInterval(timer)
    }, [room, screen, count, each]),
  )

  return {
    count,
    rest,
    room,
    /** Of the rows that are drawn. */
    onLayout({ nativeEvent: { layout } }: LayoutChangeEvent): void {
      if (left === 0 || measured.current === count) return // one that grows is no reason to move the rest
      measured.current = count
      setEach(layout.height / count)
    },
  }
}
