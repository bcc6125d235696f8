import { useEffect, useRef, useState, useSyncExternalStore } from 'react'
import { getTosReauthNotice, subscribeTosReauthNotice, TOS_VERSION } from '../../services/signals'
import { deviceHasConsent, hasConsent } from '../consentMemory'

/** Holds every way of signing in until the terms are accepted. */
export function useConsent() {
  const termsChanged = useSyncExternalStore(subscribeTosReauthNotice, getTosReauthNotice)
  /** Somebody has accepted them on this phone; null: not known yet. */
  const [byDevice, setByDevice] = useState<boolean | null>(null)
  const [accepted, setAccepted] = useState(false)
  const acceptedNow = useRef(false) // the action that waits runs before the next redraw
  const [isAsked, setIsAsked] = useState(false)
  const parked = useRef<(() => void) | null>(null)

  useEffect(() => {
    let here = true
    void deviceHasConsent(TOS_VERSION).then(known => {
      if (here) setByDevice(known)
    })
    return () => {
      here = false
    }
  }, [])

  return {
    termsChanged,
    isGiven: accepted || byDevice === true,
    isMissing: !accepted && (isAsked || termsChanged || byDevice === false),

    accept() {
      acceptedNow.current = true
      setAccepted(true)
      setIsAsked(false)
      const action = parked.current
      parked.current = null
      action?.()
    },

    /** Whether this user has agreed. If not, the question is put, and `action` runs again after a yes. */
    async ensure(email: string | null, action: () => void): Promise<boolean> {
      if (acceptedNow.current) return true
      if (!termsChanged && email && (await hasConsent(email, TOS_VERSION))) return true
      parked.current = action
      setIsAsked(true)
      return false
    },
  }
}
