import { useRouter } from 'expo-router'
import { useRef, useState } from 'react'
import { markSafetyTipsSeen, safetyTipsSeen } from '../../account/safety/safetyTipsSeen'
import { useTranslation } from '../../i18n/i18n'
import { getCurrentCoords } from '../../location/position'
import { suggestedTravelMode } from '../../location/travel/travelModes'
import { announce } from '../../platform/accessibility'
import { joinApi } from '../../services/api'
import { ApiError } from '../../services/client'
import { errorMessage } from '../../services/errorMessage'
import type { OverlapConflict } from '../../services/records/activities'
import type { Id, Point, TravelMode } from '../../services/records/common'
import type { JoinRequest } from '../../services/records/joining'
import { sessionGuard } from '../../services/sessionGuard'
import { setInvitedActivity } from '../../shell/invites/invitedActivity'
import { confirmPrompt } from '../../shell/notifications/confirmPrompt'
import { useRealtime } from '../../shell/realtime/realtime'
import { activityTitle } from '../../ui/activityTypes'
import { openRoute } from '../../ui/openRoute'
import { showError } from '../../ui/popups'
import { useGuarded } from '../../ui/useGuarded'
import { useRuns } from '../../ui/useRuns'
import { READ_MS } from '../../ui/useTwoTap'
import { overlapMessage, swapConflict } from './conflicts'
import { farJoinKm } from './farJoin'

/** A window that the road waits for. */
export type JoinStep =
  | { kind: 'tips'; answer(): void }
  | { kind: 'far'; km: number; answer(goes: boolean): void }
  | { kind: 'travel'; initial: TravelMode; answer(mode: TravelMode | null): void }
  /** It stays open while the request is on its way: another activity may be in the way as well. */
  | { kind: 'swap'; conflict: OverlapConflict; sending: boolean; answer(replaces: boolean): void }

export interface JoinRoad {
  intentId: Id
  /** The user's own, unless it counts for nothing any more. */
  request: JoinRequest | null
  /** How far the way is, is measured to here. */
  target: Point | null | undefined
  onFull(): void
}

/**
 * All that lies between the press and the request, as one action: whatever the user is asked on the way, a second
 * press begins nothing. Each window is a `step`, drawn by the caller.
 */
export function useJoinRoad({ intentId, request, target, onFull }: JoinRoad) {
  const { t } = useTranslation()
  const router = useRouter()
  const { requestJoin } = useRealtime()
  const [step, setStep] = useState<JoinStep | null>(null)
  const begin = useRuns()
  const travelMode = useRef<TravelMode | null>(null)
  const goesFar = useRef(false)

  function ask<Answer = void>(stepFor: (answer: (given: Answer) => void) => JoinStep): Promise<Answer> {
    return new Promise(resolve => {
      const askedAt = performance.now()
      const answer = (given: Answer) => {
        if (performance.now() - askedAt < READ_MS) return // the second half of a double tap
        setStep(now => (now?.kind === 'swap' && given ? { ...now, sending: true } : null))
        resolve(given)
      }
      setStep(stepFor(answer))
    })
  }

  async function chooseTravelMode(): Promise<TravelMode | null> {
    if (target && !goesFar.current) {
      setInvitedActivity(null) // whoever joins has seen it, and the phone's position is wanted now
      const here = await getCurrentCoords().catch(() => null)
      const km = here && here.source !== 'fallback' ? farJoinKm(here.coords, target) : null
      if (km !== null) {
        goesFar.current = await ask<boolean>(answer => ({ kind: 'far', km, answer }))
        if (!goesFar.current) return null
      }
    }
    return ask(answer => ({ kind: 'travel', initial: suggestedTravelMode(), answer }))
  }

  /** An acceptance ends the user's own activities at that time, if nobody has joined them. */
  async function givesUpOwn(): Promise<boolean> {
    const preview = await joinApi.joinPreview(intentId).catch(() => null)
    const offers = preview?.offers_to_cancel ?? []
    if (offers.length === 0) return true
    return confirmPrompt(
      t('join.cancelOwnTitle'),
      t('join.cancelOwnBody', {
        count: offers.length,
        names: offers.map(offer => activityTitle(t, offer)).join(', '),
      }),
      t('join.cancelOwnConfirm'),
      t('join.cancelOwnBack'),
    )
  }

  /** What there is to tell the user, if anything. */
  async function send(
    mode: TravelMode,
    isMine: () => boolean,
    isHere: () => boolean,
  ): Promise<string | null> {
    for (let replacing: Id[] = []; isMine(); ) {
      try {
        const { status } = await requestJoin(intentId, replacing, mode)
        if (status === 'pending') announce(t('join.pending')) // the button that was pressed is gone
        return null
      } catch (error) {
        const { code, details } = error instanceof ApiError ? error : { code: null, details: null }
        const conflict = isHere() ? swapConflict(code, details, replacing) : null
        if (!conflict) {
          if (code !== 'intent_full' || !isHere()) {
            return overlapMessage(code, details, 'join') ?? errorMessage(t, error)
          }
          onFull()
          return null
        }
        if (!(await ask<boolean>(answer => ({ kind: 'swap', conflict, sending: false, answer })))) return null
        replacing = [...replacing, conflict.id]
      }
    }
    return null
  }

  const join = useGuarded(async () => {
    if (request?.status === 'accepted') {
      openRoute(router, { pathname: '/chat/[id]', params: { id: request.intent_id } })
      return
    }
    const isMine = sessionGuard()
    const isHere = begin()
    if (!request && !(await safetyTipsSeen())) {
      await ask(answer => ({ kind: 'tips', answer }))
      void markSafetyTipsSeen()
    }
    travelMode.current ??= await chooseTravelMode()
    const mode = travelMode.current
    if (!mode || !isMine()) return
    if (!request && !(await givesUpOwn())) return
    const message = await send(mode, isMine, isHere)
    setStep(null)
    if (message && isMine()) showError(message)
  })

  return { step, busy: join.busy, join: join.run }
}
