import { useContext, useSyncExternalStore } from 'react'
import { appState, onAppState } from '../platform/appState'
import { ModalCover } from './Modal'

/** Whether the user can read what comes and goes by itself: not behind another app, nor below the app lock. */
export function useIsReadable(): boolean {
  const isInFront = useSyncExternalStore(onAppState, appState) === 'active'
  const isCovered = useContext(ModalCover) !== null
  return isInFront && !isCovered
}
