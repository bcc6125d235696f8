import { bleSnapshot, startBleSession, stopBleSession } from '../../activities/proximity/bleSession'
import { t } from '../../i18n/i18n'
import { getPreciseFix } from '../../location/position'
import { vibrate } from '../../platform/haptics'
import type { Stop } from '../../platform/once'
import { loadSensors } from '../../platform/sensors'
import { handshakeApi } from '../../services/api'
import { codeOf } from '../../services/client'
import { errorMessage } from '../../services/errorMessage'
import { createLoader } from '../../services/loader'
import { numberedRuns } from '../../services/numberedRuns'
import type { HandshakeSession } from '../../services/records/friends'
import { createStore } from '../../services/store'
import { onComeback } from '../../ui/comeback'
import { showError } from '../../ui/popups'
import { feedBump, initialBump, MANUAL_BUMP_G, READING_MS } from './bumpRules'

/** While it looks for others, and while nobody is found. */
export type IdlePhase =
  'starting' | 'ready' | 'noSensor' | 'locating' | 'noLocation' | 'searching' | 'nobody' | 'cancelled'
/** With the people who are found. */
export type FoundPhase = 'session' | 'countdown' | 'committing' | 'done'

export type BumpView =
  { session: null; phase: IdlePhase } | { session: HandshakeSession; phase: FoundPhase; newFriends: number }

/** What the others of a handshake do. */
export const NEWS = ['handshake:confirmed', 'handshake:cancelled', 'handshake:connected'] as const

const CONFIRMED_MS = 250
const CONNECTED_MS = [0, 80, 60, 80]

/** One opening of the window in which people who bump their phones together become friends. */
export function createGroupBump() {
  const view = createStore<BumpView>({ session: null, phase: 'starting' })
  const begin = numberedRuns()
  /** Of the last bump. What was asked for an earlier one, or for a window that is closed, counts no longer. */
  let isLatest = begin()
  /** A search runs, or the last step: what the phone feels meanwhile is no bump. */
  let isBusy = false
  let atRest: 'ready' | 'noSensor' = 'noSensor'

  const wait = (phase: IdlePhase) => view.set({ session: null, phase })
  const go = (phase: FoundPhase) => {
    const now = view.get()
    if (now.session) view.set({ ...now, phase })
  }
  const replace = (session: HandshakeSession) => {
    const now = view.get()
    if (now.session) view.set({ ...now, session })
  }
  /** Whether the others have given up. A handshake that has done its work may be forgotten. */
  const isOver = (error: unknown) => {
    const now = view.get()
    const code = codeOf(error)
    if (now.phase === 'done') return code === 'handshake_cancelled' && now.newFriends === 0
    return code === 'handshake_cancelled' || code === 'handshake_not_found'
  }
  const fail = (error: unknown) => {
    if (isOver(error)) wait('cancelled')
    else showError(errorMessage(t, error))
  }

  const reload = createLoader(async isCurrent => {
    const isMine = isLatest
    const { session } = view.get()
    if (!session) return
    try {
      const latest = await handshakeApi.get(session.session_id)
      if (isMine() && isCurrent()) replace(latest)
    } catch (error) {
      if (isMine() && isCurrent() && isOver(error)) wait('cancelled') // else the next news asks again
    }
  })

  async function bump(peak_g = MANUAL_BUMP_G): Promise<void> {
    if (isBusy) return
    isBusy = true
    const isMine = begin()
    isLatest = isMine
    reload.drop()
    wait('locating')
    try {
      const [fix, { token, seen }] = await Promise.all([getPreciseFix(), bleSnapshot()])
      if (!isMine()) return
      if (!fix) {
        wait('noLocation')
        return
      }
      wait('searching')
      const { matched } = await handshakeApi.bump({ ...fix, peak_g, ble_token: token, ble_seen: seen })
      if (!isMine()) return
      if (matched) view.set({ session: matched, phase: 'session', newFriends: 0 })
      else wait('nobody')
    } catch (error) {
      if (!isMine()) return
      fail(error)
      wait(atRest)
    } finally {
      isBusy = false
    }
  }

  async function feel(isHere: () => boolean): Promise<Stop | undefined> {
    const sensors = loadSensors()
    if (!sensors || !(await sensors.isAvailable())) return
    const isAllowed = await sensors.requestPermission().catch(() => true)
    if (!isAllowed || !isHere()) return
    let state = initialBump()
    return sensors.listen(READING_MS, g => {
      const next = feedBump(state, { ...g, t: Date.now() })
      state = next.state
      if (next.bump !== null) void bump(next.bump)
    })
  }

  return {
    use: view.use,
    get: view.get,

    start(): Stop {
      let isHere = true
      let stop: Stop | undefined
      const settle = (listening?: Stop) => {
        if (!isHere) return
        stop = listening
        atRest = stop ? 'ready' : 'noSensor'
        wait(atRest)
      }
      feel(() => isHere).then(settle, () => settle())
      void startBleSession()
      const stopComebacks = onComeback(() => void reload.load()) // nobody has told what the others did meanwhile
      return () => {
        isHere = false
        begin()
        stopComebacks()
        stop?.()
        void stopBleSession()
      }
    },

    bump,

    async confirm(): Promise<void> {
      const isMine = isLatest
      const { session } = view.get()
      if (!session) return
      try {
        const mine = await handshakeApi.confirm(
          session.session_id,
          session.needs_pin ? session.pin : undefined,
        )
        if (!isMine()) return
        replace(mine)
        void reload.load() // others may have confirmed while this was on its way
      } catch (error) {
        if (isMine()) fail(error)
      }
    },

    /** These aren't the people. */
    leave(): void {
      const { session } = view.get()
      if (!session) return
      begin()
      handshakeApi.cancel(session.session_id).catch(() => undefined) // nothing depends on it
      wait('cancelled')
    },

    connect: () => go('countdown'),
    undo: () => go('session'),

    async commit(): Promise<void> {
      const now = view.get()
      if (isBusy || now.phase !== 'countdown') return
      isBusy = true
      const isMine = isLatest
      go('committing')
      try {
        const { handshake, friends } = await handshakeApi.commit(now.session.session_id)
        if (!isMine()) return
        reload.outdate()
        vibrate(CONNECTED_MS)
        view.set({ session: handshake, phase: 'done', newFriends: friends.length })
      } catch (error) {
        if (!isMine()) return
        fail(error)
        go('session')
      } finally {
        isBusy = false
      }
    },

    hear(event: (typeof NEWS)[number], { session_id }: { session_id: string }): void {
      if (view.get().session?.session_id !== session_id) return
      if (event === 'handshake:confirmed') vibrate(CONFIRMED_MS)
      if (event === 'handshake:connected') vibrate(CONNECTED_MS)
      void reload.load()
    },
  }
}
