import { type ComponentRef, type RefObject, useCallback, useEffect, useRef } from 'react'
import { type ScrollView, useWindowDimensions, type View } from 'react-native'
import { spacing } from '../ui/theme'
import { useUntilLeft } from '../ui/useUntilLeft'

/** The height of the map's upper edge, with the button that locks it. */
const LOCK_ROOM = 44

/** While the map is free the page stands still. So the way out has to be in view, or the user would be stuck. */
export function useFreeMap(scroller: RefObject<ComponentRef<typeof ScrollView> | null>, covered: number) {
  const [isMapFree, setMapFree] = useUntilLeft(false)
  const { height, width } = useWindowDimensions()
  // biome-ignore lint/correctness/useExhaustiveDependencies: in another window the map may lie out of view
  useEffect(() => setMapFree(false), [height, width])
  const screen = useRef<ComponentRef<typeof View>>(null)
  const mapPlace = useRef<ComponentRef<typeof View>>(null)
  const freeMap = useCallback(
    (isFree: boolean) => {
      setMapFree(isFree)
      const content = scroller.current?.getInnerViewRef()
      if (!isFree || !content) return
      screen.current?.measureInWindow((_x, top, _width, height) => {
        mapPlace.current?.measureInWindow((_x, y) => {
          if (y >= top && y + LOCK_ROOM <= top + height - covered) return
          mapPlace.current?.measureLayout(content, (_x, y) =>
            scroller.current?.scrollTo({ y: y - spacing.sm, animated: false }),
          )
        })
      })
    },
    [scroller, covered, setMapFree],
  )
  return { isMapFree, freeMap, screen, mapPlace }
}
