// Every animation is at its end at once, and every style is worked out with each drawing.
import { createElement, forwardRef, useMemo, useRef } from 'react'
import { Easing as Curves, FlatList, Image, ScrollView, Text, View } from 'react-native'

const nothing = () => {}

export const createAnimatedComponent = Component =>
  // biome-ignore lint/correctness/noComponentHookFactories: one for each component, made once
  forwardRef(function Animated({ animatedProps, entering, exiting, layout, ...props }, ref) {
    return createElement(Component, { ...props, ...animatedProps, ref })
  })

class SharedValue {
  constructor(start) {
    this.now = start
  }
  get value() {
    return this.now
  }
  set value(next) {
    this.now = next instanceof Animation ? next.end : next
  }
  get() {
    return this.now
  }
  set(next) {
    this.value = typeof next === 'function' ? next(this.now) : next
  }
  modify(change) {
    this.now = change(this.now)
  }
  addListener() {}
  removeListener() {}
}
export const makeMutable = start => new SharedValue(start)
export const isSharedValue = value => value instanceof SharedValue
export const useSharedValue = start => {
  const kept = useRef(null)
  kept.current ??= makeMutable(start)
  return kept.current
}
export const useDerivedValue = work => {
  const derived = useSharedValue()
  derived.now = work()
  return derived
}
export const useAnimatedStyle = work => work()
export const useAnimatedProps = work => work()
export const useAnimatedRef = () => useRef(null)
export const useAnimatedReaction = nothing
export const useFrameCallback = () => ({ setActive: nothing, isActive: false })
export const useReducedMotion = () => false
export const useScrollOffset = () => useSharedValue(0)
export const useScrollViewOffset = useScrollOffset

const newHandler = () =>
  Object.assign(() => {}, {
    workletEventHandler: {
      registerForEvents: nothing,
      unregisterFromEvents: nothing,
      updateEventHandler: nothing,
    },
  })
export const useEvent = () => useMemo(newHandler, [])
export const useAnimatedScrollHandler = useEvent
export const useComposedEventHandler = useEvent
export const useHandler = () => ({ context: {}, doDependenciesDiffer: false, useWeb: false })

class Animation {
  constructor(end) {
    this.end = end
  }
}
const endAt = (end, _options, finished) => {
  if (finished) setTimeout(finished, 0, true)
  return end instanceof Animation ? end : new Animation(end)
}
export const withTiming = endAt
export const withSpring = endAt
export const withDecay = () => new Animation(0)
export const withDelay = (_wait, animation) => animation
export const withRepeat = animation => animation
export const withSequence = (...animations) => animations.at(-1)
export const cancelAnimation = nothing

export const runOnJS = action => action
export const runOnUI = action => action
export const measure = () => null
export const scrollTo = nothing
export const setNativeProps = nothing
export const dispatchCommand = nothing
export const clamp = (value, least, most) => Math.min(most, Math.max(least, value))
export const interpolate = (_value, _input, output) => output[0]
export const interpolateColor = interpolate
export const Extrapolation = { CLAMP: 'clamp', EXTEND: 'extend', IDENTITY: 'identity' }
export const Extrapolate = Extrapolation
export const ReduceMotion = { System: 'system', Always: 'always', Never: 'never' }
export const KeyboardState = {}
export const Easing = Curves

/** `FadeIn.duration(200).delay(50)`: whatever is asked of it, it is itself. */
const anyLayoutAnimation = new Proxy(nothing, {
  get: (_, key) => (typeof key === 'symbol' ? undefined : anyLayoutAnimation),
  apply: () => anyLayoutAnimation,
})
export const FadeIn = anyLayoutAnimation
export const FadeInDown = anyLayoutAnimation
export const FadeInUp = anyLayoutAnimation
export const FadeOut = anyLayoutAnimation
export const FadeOutDown = anyLayoutAnimation
export const FadeOutUp = anyLayoutAnimation
export const LinearTransition = anyLayoutAnimation
export const SlideInDown = anyLayoutAnimation
export const SlideInUp = anyLayoutAnimation
export const SlideOutDown = anyLayoutAnimation
export const SlideOutUp = anyLayoutAnimation
export const ZoomIn = anyLayoutAnimation
export const ZoomOut = anyLayoutAnimation

export default {
  View: createAnimatedComponent(View),
  Text: createAnimatedComponent(Text),
  Image: createAnimatedComponent(Image),
  ScrollView: createAnimatedComponent(ScrollView),
  FlatList: createAnimatedComponent(FlatList),
  createAnimatedComponent,
}
