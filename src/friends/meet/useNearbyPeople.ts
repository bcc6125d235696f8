import { useEffect, useRef, useState } from 'react'
import {
  type BleStatus,
  bleSnapshot,
  startBleSession,
  stopBleSession,
  useBleStatus,
} from '../../activities/proximity/bleSession'
import { useTranslation } from '../../i18n/i18n'
import { getPreciseFix } from '../../location/position'
import { friendsApi } from '../../services/api'
import { errorMessage } from '../../services/errorMessage'
import type { Id } from '../../services/records/common'
import type { NearbyPerson } from '../../services/records/friends'
import { sessionGuard } from '../../services/sessionGuard'
import { actionFeedback, tapFeedback } from '../../ui/feedback'
import { showError } from '../../ui/popups'
import { useGuarded } from '../../ui/useGuarded'
import { useRuns } from '../../ui/useRuns'

const PAUSE_MS = 2000

const BLOCKS = {
  powered_off: 'bluetoothOff',
  permission_denied: 'bluetoothDenied',
  no_module: 'noBluetooth',
  unsupported: 'noBluetooth',
  advertise_failed: 'noBluetooth',
} as const satisfies Partial<Record<BleStatus, string>>

/** What stands in the way, as the user is told; null: nothing. */
export const bluetoothBlock = (status: BleStatus) => BLOCKS[status as keyof typeof BLOCKS] ?? null

/** The user has left the list. What the next opening asks has to come after it. */
let farewell: Promise<unknown> = Promise.resolve()

/** Who has the same window open beside the user, and how to take them for a friend. */
export function useNearbyPeople(onConnected: () => void) {
  const { t } = useTranslation()
  const status = useBleStatus()
  const [people, setPeople] = useState<readonly NearbyPerson[]>([])
  /** One for the whole opening: they stand still while they do this. */
  const fix = useRef<Awaited<ReturnType<typeof getPreciseFix>>>(null)
  const [isLost, setIsLost] = useState(false)
  const [tappedId, setTappedId] = useState<Id | null>(null)
  const begin = useRuns()
  const taps = useRef(0)
  /** The last look and the last tap. */
  const [calls] = useState<{ look?: Promise<unknown>; tap?: Promise<unknown> }>({})

  useEffect(() => {
    const isMine = sessionGuard()
    void startBleSession()
    return () => {
      void stopBleSession()
      // a call that reaches the server after the farewell would put the user back on the list
      farewell = Promise.allSettled([calls.look, calls.tap])
        .then(() => isMine() && friendsApi.nearbyLeave())
        .catch(() => undefined)
    }
  }, [calls])

  const isOn = status === 'on'
  useEffect(() => {
    if (!isOn) return
    let isHere = true
    let hasFailed = false
    let timer: ReturnType<typeof setTimeout>
    const poll = async () => {
      try {
        await farewell
        fix.current ??= await getPreciseFix()
        if (!isHere) return
        if (!fix.current) {
          setIsLost(true)
          return
        }
        setIsLost(false)
        const { token, seen } = await bleSnapshot(0)
        if (!isHere) return
        if (token) {
          const tapsBefore = taps.current
          const look = friendsApi.nearby({ ...fix.current, ble_token: token, ble_seen: seen })
          calls.look = look
          const reply = await look
          if (!isHere) return
          if (tapsBefore === taps.current) setPeople(reply.people) // else it may lack the last tap
        }
        hasFailed = false
      } catch (error) {
        if (!isHere) return
        if (!hasFailed) showError(errorMessage(t, error))
        hasFailed = true
      }
      timer = setTimeout(poll, PAUSE_MS)
    }
    void poll()
    return () => {
      isHere = false
      clearTimeout(timer)
    }
  }, [isOn, calls, t])

  const tapping = useGuarded(async (id: Id) => {
    const isHere = begin()
    tapFeedback()
    setTappedId(id)
    try {
      const tap = friendsApi.nearbyTap(id)
      calls.tap = tap
      const { matched } = await tap
      if (!isHere()) return
      taps.current += 1
      if (matched) {
        actionFeedback()
        onConnected()
      } else {
        setPeople(now => now.map(person => (person.id === id ? { ...person, i_tapped: true } : person)))
      }
    } catch (error) {
      if (isHere()) showError(errorMessage(t, error))
    } finally {
      setTappedId(null)
    }
  })

  return { status, people: isOn ? people : [], isLost, tappedId, tap: tapping.run }
}
