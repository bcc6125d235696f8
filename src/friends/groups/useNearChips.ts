import { type ComponentRef, useCallback, useRef, useState } from 'react'
import { type LayoutChangeEvent, useWindowDimensions, type View } from 'react-native'
import { useOnFocus } from '../../ui/useOnFocus'

const DRAWN_AT_FIRST = 24
/** Three to a line; measured as soon as there are some. */
const USUAL_HEIGHT = 14
const LOOK_MS = 150

/**
 * How many of the chips are drawn: those down to two screens away. With a thousand friends in each of many groups all
 * of them would take seconds. The others keep their room, so that nothing moves when they come.
 */
export function useNearChips(total: number) {
  const rest = useRef<ComponentRef<typeof View>>(null)
  const { height: screen } = useWindowDimensions()
  const [count, setCount] = useState(DRAWN_AT_FIRST)
  const [each, setEach] = useState(USUAL_HEIGHT)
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
    /** Of the chips that are drawn. */
    onLayout({ nativeEvent: { layout } }: LayoutChangeEvent): void {
      if (left === 0 || measured.current === count) return // a chip that is chosen gets wider: no reason to move the rest
      measured.current = count
      setEach(layout.height / count)
    },
  }
}
