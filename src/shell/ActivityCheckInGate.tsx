import { useRootNavigationState, useRouter } from 'expo-router'
import { useEffect, useState } from 'react'
import { profileApi } from '../services/api'
import { log } from '../services/log'
import { useIsBusy } from './useIsBusy'

let asked = false // once each time the app runs, whoever signs in

/** Opens the weekly question about interests when it is due, and the user has nothing else before them. */
export function ActivityCheckInGate() {
  const router = useRouter()
  const isReady = useRootNavigationState() !== undefined
  const [isDue, setDue] = useState(false)
  const isBusy = useIsBusy()
  useEffect(() => {
    if (!isReady || asked) return
    asked = true
    profileApi.me().then(
      profile => setDue(profile.activity_check_in_due === true),
      (error: Error) => log('check-in').warn('could not check', { message: error.message }),
    )
  }, [isReady])
  useEffect(() => {
    if (!isDue || isBusy) return
    setDue(false)
    router.push('/check-in')
  }, [isDue, isBusy, router])
  return null
}
