import { type ComponentRef, useCallback, useEffect, useRef } from 'react'
import type { NativeScrollEvent, NativeSyntheticEvent, ScrollView } from 'react-native'
import { onAppState } from '../platform/appState'
import type { Id } from '../services/records/common'
import { useLiveModal } from '../shell/realtime/liveModal'
import { useRealtime } from '../shell/realtime/realtime'
import { useOnFocus } from '../ui/useOnFocus'
import { myWishes } from './wishes/myWishes'

/** Scrolled less than that, the page still shows what is told at its top. */
const NOTICES_PX = 40

/** One that is made again for the same activity is another one. */
const wishKeys = () => myWishes().map(({ activity_type, expires_at }) => `${activity_type} ${expires_at}`)

/**
 * What comes up at the top is missed by whoever had scrolled on, and left. Whoever reads already isn't interrupted.
 * `liveId` is the meetup that has begun.
 */
export function useTopForNews(liveId: Id | undefined) {
  const scroller = useRef<ComponentRef<typeof ScrollView>>(null)
  const isTouched = useRef(false)

  /** Whether it is there now. */
  const showTop = useCallback(() => {
    if (!isTouched.current) scroller.current?.scrollTo({ y: 0, animated: false })
    return !isTouched.current
  }, [])

  const wishesLeft = useRef<string[]>([])
  useOnFocus(
    useCallback(() => {
      isTouched.current = false
      const hasNewWish = wishKeys().some(key => !wishesLeft.current.includes(key))
      if (hasNewWish) showTop()
      // not with each comeback: the line may come back while somebody reads
      const stop = onAppState(state => {
        if (state !== 'active') isTouched.current = false
      })
      return () => {
        stop()
        wishesLeft.current = wishKeys()
      }
    }, [showTop]),
  )

  const openMap = useLiveModal()
  useEffect(() => {
    if (openMap) isTouched.current = false
    else if (liveId) showTop() // the way back to the map is there
  }, [liveId, openMap, showTop])

  const { autoCancelled } = useRealtime()
  const toldOf = useRef(autoCancelled)
  useOnFocus(
    useCallback(() => {
      if (autoCancelled && autoCancelled !== toldOf.current && showTop()) toldOf.current = autoCancelled
    }, [autoCancelled, showTop]),
  )

  const scrolledTo = useRef(0)
  return {
    scroller,
    showTop,
    onTouchStart() {
      isTouched.current = true
    },
    scrollEventThrottle: 100,
    onScroll({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) {
      if (scrolledTo.current < NOTICES_PX) toldOf.current = autoCancelled // it was in view until now
      scrolledTo.current = nativeEvent.contentOffset.y
    },
  }
}
