import { useEffect, useRef, useState } from 'react'
import { View as Box } from 'react-native'
import { lacks } from './hook'
import { once } from './once'
import { openSource } from './openSource'
import { lengthOf } from './openVideo'
import type { Video, VideoPlayer } from './video'

interface BrowserPlayer extends VideoPlayer {
  element: HTMLVideoElement
}

function newPlayer(): BrowserPlayer {
  const element = document.createElement('video')
  element.playsInline = true
  element.style.cssText = 'width: 100%; height: 100%; object-fit: contain'
  return {
    element,
    play: () => void element.play().catch(() => undefined), // the element's own events tell what became of it
    pause: () => element.pause(),
    seek(ms) {
      element.currentTime = ms / 1000
    },
  }
}

export const loadVideo = once<Video>(() => {
  if (lacks('video')) return null
  return {
    usePlayer(source, events) {
      const now = useRef(events)
      useEffect(() => {
        now.current = events
      })
      const [player] = useState(newPlayer)
      const [used, setUsed] = useState(source)
      if (used.uri !== source.uri) setUsed(source)

      useEffect(() => {
        const { element } = player
        const failed = () => now.current?.error?.()
        element.onloadedmetadata = async () => {
          const seconds = await lengthOf(element)
          now.current?.loaded?.(Math.round(seconds * 1000))
          player.play()
        }
        element.ontimeupdate = () => now.current?.time?.(Math.round(element.currentTime * 1000))
        element.onplaying = () => now.current?.playing?.(true)
        element.onpause = () => now.current?.playing?.(false)
        element.onended = () => now.current?.end?.()
        element.onerror = failed
        const close = openSource(
          used,
          address => {
            element.src = address
          },
          failed,
        )
        return () => {
          element.onerror = element.onpause = element.onloadedmetadata = null
          element.pause()
          element.removeAttribute('src')
          close()
        }
      }, [player, used])
      return player
    },

    View({ player, controls, style }) {
      const { element } = player as BrowserPlayer
      const place = useRef<HTMLDivElement>(null)
      useEffect(() => {
        element.controls = controls
        place.current?.append(element)
      }, [element, controls])
      return (
        <Box style={style}>
          <div ref={place} style={{ height: '100%', width: '100%' }} />
        </Box>
      )
    },
  }
})
