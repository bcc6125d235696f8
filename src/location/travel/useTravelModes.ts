import { useCallback, useEffect, useMemo } from 'react'
import { routesApi } from '../../services/api'
import { numberedRuns } from '../../services/numberedRuns'
import type { Id, TravelMode } from '../../services/records/common'
import { sessionGuard } from '../../services/sessionGuard'
import { createStore } from '../../services/store'
import { useComebacks } from '../../ui/comeback'

/** By user id; who is missing drives. */
export type TravelModes = Readonly<Record<Id, TravelMode>>

const REFRESH_MS = 60_000

export function createTravelModes(activityId: Id) {
  const modes = createStore<TravelModes>({})
  const begin = numberedRuns()
  /** The user's own choice, as long as a list may lack it. */
  let chosen: TravelModes = {}
  let unsent: TravelMode | null = null
  let sending = false

  async function load(): Promise<void> {
    const isNewest = begin()
    const known = sending ? null : chosen
    const reply = await routesApi.modes(activityId).catch(() => null)
    if (!reply || !isNewest()) return
    if (known === chosen) chosen = {}
    modes.set({ ...reply.modes, ...chosen })
  }

  /** One after the other, so that the last choice also arrives last. */
  async function send(): Promise<void> {
    if (sending) return
    sending = true
    const isMine = sessionGuard()
    while (unsent && isMine()) {
      const mode = unsent
      unsent = null
      await routesApi.setMode(activityId, mode).catch(() => undefined) // the next list says what holds
    }
    sending = false
  }

  return {
    get: modes.get,
    use: modes.use,

    /** Gives what ends it. */
    start(): () => void {
      void load()
      const timer = setInterval(load, REFRESH_MS)
      return () => {
        clearInterval(timer)
        begin()
      }
    },

    choose(userId: Id, mode: TravelMode): void {
      chosen = { [userId]: mode }
      modes.set({ ...modes.get(), ...chosen })
      unsent = mode
      void send()
    },
  }
}

/** How each member of an activity gets there. */
export function useTravelModes(
  activityId: Id,
  userId: Id,
): { modes: TravelModes; setMine(mode: TravelMode): void } {
  const travel = useMemo(() => createTravelModes(activityId), [activityId])
  const comeback = useComebacks()
  // biome-ignore lint/correctness/useExhaustiveDependencies: nobody tells of a choice, so a comeback asks anew
  useEffect(() => travel.start(), [travel, comeback])
  const modes = travel.use()
  const setMine = useCallback((mode: TravelMode) => travel.choose(userId, mode), [travel, userId])
  return { modes, setMine }
}
