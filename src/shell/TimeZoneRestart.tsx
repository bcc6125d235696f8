import { useSegments } from 'expo-router'
import { useEffect } from 'react'
import { countsInOldZone } from '../i18n/today'
import { appState, onAppState } from '../platform/appState'
import { restart } from '../platform/direction'
import { useIsBusy } from './useIsBusy'

/**
 * A phone's engine goes on counting in the time zone in which the app was started, so the app starts anew when it comes
 * to the front in another one. Whoever is writing something is left alone until they leave that screen or window, except
 * where they set a time: it would be hours off.
 */
export function TimeZoneRestart() {
  const setsTime = useSegments().join('/') === 'activity-edit/[id]'
  const isBusy = useIsBusy() && !setsTime
  useEffect(() => {
    if (isBusy) return
    const look = () => {
      if (appState() === 'active' && countsInOldZone()) void restart('Time zone changed')
    }
    look()
    return onAppState(look)
  }, [isBusy])
  return null
}
