import { useRootNavigationState, useRouter } from 'expo-router'
import { useEffect } from 'react'
import { profileApi } from '../services/api'
import { log } from '../services/log'
import { sessionGuard } from '../services/sessionGuard'

let asked = false // once each time the app runs, whoever signs in

/** Opens the weekly question about interests when it is due. */
export function ActivityCheckInGate() {
  const router = useRouter()
  const isReady = useRootNavigationState() !== undefined
  useEffect(() => {
    if (!isReady || asked) return
    asked = true
    const isMine = sessionGuard()
    profileApi.me().then(
      profile => {
        if (profile.activity_check_in_due && isMine()) router.push('/check-in')
      },
      (error: Error) => log('check-in').warn('could not check', { message: error.message }),
    )
  }, [isReady, router])
  return null
}
