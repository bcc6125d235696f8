import { useEffect, useState } from 'react'
import { isTyping } from '../platform/keyboard'
import { createStore } from '../services/store'

/** What a menu leads to comes only once the menu has faded out. */
const NEXT_WINDOW_MS = 600

const openWindows = createStore(0)
/** Whether the user has a window before them, or is on the way from one to the next: both would go with their screen. */
export const useHasWindow = () => openWindows.usePart(count => count > 0)

/** Until what it gives is called, and for a moment after. */
function countWindow(): () => void {
  openWindows.set(openWindows.get() + 1)
  return () => void setTimeout(() => openWindows.set(openWindows.get() - 1), NEXT_WINDOW_MS)
}

const closings = createStore(0)
/** How many windows have been closed: another one means that a press may be the second half of a double tap on it. */
export const useClosings = closings.use

/** For a window: while it is open, the others wait. */
export function useCounted(isOpen: boolean): void {
  useEffect(() => {
    if (!isOpen) return
    const end = countWindow()
    return () => {
      closings.set(closings.get() + 1)
      end()
    }
  }, [isOpen])
}

/** For what is no window, but would go with its screen all the same: none opens by itself above it. */
export function useAsWindow(): void {
  useEffect(countWindow, [])
}

/** Only for a window that waits: nobody tells when the user has finished writing. */
const LOOK_MS = 500

/**
 * Whether a window that comes by itself may be there: not above another one, nor while the user writes, whose next key
 * or tap on the keyboard would answer it. What is open stays.
 */
export function useTurn(isWanted: boolean): boolean {
  const hasWindow = useHasWindow()
  const [isOpen, setOpen] = useState(false)
  if (isOpen && !isWanted) setOpen(false)
  const waits = isWanted && !isOpen && !hasWindow
  useEffect(() => {
    if (!waits) return
    const look = () => {
      if (isTyping() || openWindows.get() > 0) return
      setOpen(true)
      countWindow()() // until it counts itself: another one may have waited for the same moment
    }
    look()
    const timer = setInterval(look, LOOK_MS)
    return () => clearInterval(timer)
  }, [waits])
  return isWanted && isOpen
}
