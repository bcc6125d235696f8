import { useEffect, useState } from 'react'
import { locationGranted, onLocationAllowed } from './permission'

/** Whether the app may know where the user is; null until it has found out. */
export function useLocationAllowed(): boolean | null {
  const [isAllowed, setAllowed] = useState<boolean | null>(null)
  useEffect(() => {
    const look = () => void locationGranted('never').then(setAllowed, () => undefined)
    look()
    return onLocationAllowed(look)
  }, [])
  return isAllowed
}
