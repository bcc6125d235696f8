import { useSegments } from 'expo-router'
import { useHasWindow } from '../ui/openWindows'
import { holdsWork } from './routes'

/** Whether the user has something before them that would be lost if another screen came by itself. */
export function useIsBusy(): boolean {
  const hasWindow = useHasWindow()
  return holdsWork(useSegments()) || hasWindow
}
