import { useSegments } from 'expo-router'
import { useEffect, useRef } from 'react'
import { countsInOldZone } from '../i18n/today'
import { onAppState } from '../platform/appState'
import { restart } from '../platform/direction'
import { holdsWork } from './routes'

/**
 * A phone's engine goes on counting in the time zone in which the app was started, so the app starts anew when it comes
 * to the front in another one. Whoever is writing something is left alone: the next return is early enough.
 */
export function TimeZoneRestart() {
  const segments = useSegments()
  const isBusy = useRef(false)
  useEffect(() => {
    isBusy.current = holdsWork(segments) || segments.join('/') === '(tabs)/create'
  })
  useEffect(
    () =>
      onAppState(state => {
        if (state === 'active' && !isBusy.current && countsInOldZone()) void restart('Time zone changed')
      }),
    [],
  )
  return null
}
