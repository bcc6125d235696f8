import { lookAtDay, untilMidnight } from '../../i18n/today'
import { onAppState } from '../../platform/appState'
import type { Stop } from '../../platform/once'
import { onServerBack } from '../../services/reachability'
import { LINE_BACK_EVERY_MS, LINE_WAIT_MS, reconnectCatchUpDelay, SERVER_BACK_EVERY_MS } from './reconnect'

const DAY_CHECK_MS = 60_000

/**
 * Calls back whenever what is shown may be old: the app was behind, the line or the server was away, a new day has
 * begun. What comes together is told once.
 */
export function watchComebacks(
  isConnected: () => boolean,
  back: () => void,
): { lineIsBack(): void; stop: Stop } {
  let due: { at: number; timer: ReturnType<typeof setTimeout> } | null = null
  let awaitsLine = false
  let nextServerBack = 0
  let nextLineBack = 0

  const backIn = (ms: number) => {
    const at = performance.now() + ms
    if (due && due.at <= at) return
    clearTimeout(due?.timer)
    const timer = setTimeout(() => {
      due = null
      awaitsLine = false
      nextLineBack = performance.now() + LINE_BACK_EVERY_MS
      back()
    }, ms)
    due = { at, timer }
  }
  // all phones have the same midnight, and lose a server at the same moment
  const backSoon = (afterMs = 0) => backIn(afterMs + reconnectCatchUpDelay(1, Math.random()))

  const stopFront = onAppState(state => {
    if (state !== 'active') return
    lookAtDay()
    awaitsLine = !isConnected()
    backIn(awaitsLine ? LINE_WAIT_MS : 0)
  })
  const stopServer = onServerBack(() => {
    if (due) return
    const waitMs = Math.max(0, nextServerBack - performance.now())
    nextServerBack = performance.now() + waitMs + SERVER_BACK_EVERY_MS
    awaitsLine = waitMs === 0 && !isConnected() // it follows at once, and everything is read once for both
    backSoon(awaitsLine ? LINE_WAIT_MS : waitMs)
  })

  let midnight: ReturnType<typeof setTimeout>
  const awaitMidnight = () => {
    midnight = setTimeout(
      () => {
        if (lookAtDay()) backSoon()
        awaitMidnight()
      },
      untilMidnight(new Date(), DAY_CHECK_MS),
    )
  }
  awaitMidnight()

  return {
    lineIsBack: () => (awaitsLine ? backIn(0) : backSoon(Math.max(0, nextLineBack - performance.now()))),
    stop() {
      clearTimeout(due?.timer)
      clearTimeout(midnight)
      stopFront()
      stopServer()
    },
  }
}
