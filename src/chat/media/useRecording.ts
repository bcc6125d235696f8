import { type RefObject, useEffect, useRef, useState } from 'react'
import { onAppState } from '../../platform/appState'
import type { CameraHandle } from '../../platform/camera'
import { CHAT_VIDEO_MAX_MS } from './mediaRules'
import { discardTemp } from './pickedMedia'

const CLOCK_MS = 200

/**
 * Records for as long as it is told to, or until the film is full. What breaks off because the app has left the front
 * is thrown away: a film goes out at once, and nobody has said that this one may.
 */
export function useRecording(
  isOn: boolean,
  view: RefObject<CameraHandle | null>,
  ended: (uri: string | null, durationMs: number) => void,
) {
  const [elapsedMs, setElapsed] = useState(0)
  const isEnough = useRef(false)
  const latest = useRef(ended)
  useEffect(() => {
    latest.current = ended
  })
  useEffect(() => {
    if (!isOn) return
    const startedAt = Date.now()
    const passed = () => Math.min(CHAT_VIDEO_MAX_MS, Date.now() - startedAt)
    setElapsed(0)
    isEnough.current = false
    let isCut = false
    const stopWatching = onAppState(state => {
      if (state === 'active' || isEnough.current) return
      isCut = true
      view.current?.stopRecording() // the phone does so by itself, a browser films on
    })
    const clock = setInterval(() => setElapsed(passed()), CLOCK_MS)
    const recording = view.current?.record({ maxSeconds: CHAT_VIDEO_MAX_MS / 1000 }).catch(() => null)
    void Promise.resolve(recording).then(clip => {
      if (clip && isCut) discardTemp({ uri: clip.uri, temp: true })
      latest.current(isCut ? null : (clip?.uri ?? null), passed())
    })
    return () => {
      clearInterval(clock)
      stopWatching()
    }
  }, [isOn, view])
  const stop = () => {
    isEnough.current = true
    view.current?.stopRecording()
  }
  return { elapsedMs, stop }
}
