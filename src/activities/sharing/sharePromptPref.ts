import { useEffect } from 'react'
import { storage } from '../../platform/storage'
import { createBus } from '../../services/bus'
import type { CreatedIntent } from '../../services/records/activities'
import type { ActivityType, Id, Iso, Visibility } from '../../services/records/common'
import { createStore } from '../../services/store'

/** Whether the app offers to share what somebody has just published. */
export type SharePromptPref = 'ask' | 'never'
export type SharePromptStep = 'closed' | 'ask' | 'share' | 'future' | 'off'
export type SharePromptAction = 'yes' | 'no' | 'keep_asking' | 'stop_asking' | 'dismiss'

export interface ShareOffer {
  id: Id
  activity_type: ActivityType
  custom_title: string | null
  /** Null: it starts now. */
  starts_at: Iso | null
  spots_left: number
  visibility: Visibility
}

const keyOf = (userId: Id) => `mevra.sharePrompt:${userId}`
const prefs = createStore<Record<Id, SharePromptPref>>({})
const offers = createBus<[offer: ShareOffer]>()

export function parseSharePromptPref(stored: string | null): SharePromptPref {
  return stored === 'never' ? 'never' : 'ask'
}

export function sharePromptPref(userId: Id): SharePromptPref {
  return prefs.get()[userId] ?? 'ask'
}

const remember = (userId: Id, pref: SharePromptPref) => prefs.set({ ...prefs.get(), [userId]: pref })

export async function loadSharePromptPref(userId: Id): Promise<SharePromptPref> {
  if (!(userId in prefs.get())) {
    const stored = await storage.get(keyOf(userId)).catch(() => null)
    // a choice made meanwhile is newer than what was stored
    if (!(userId in prefs.get())) remember(userId, parseSharePromptPref(stored))
  }
  return sharePromptPref(userId)
}

export async function setSharePromptPref(userId: Id, pref: SharePromptPref): Promise<void> {
  remember(userId, pref)
  const stored = pref === 'never' ? storage.set(keyOf(userId), pref) : storage.remove(keyOf(userId))
  await stored.catch(() => undefined) // it holds for this run
}

export function useSharePromptPref(userId: Id): [SharePromptPref, (pref: SharePromptPref) => void] {
  const pref = prefs.use()[userId] ?? 'ask'
  useEffect(() => void loadSharePromptPref(userId), [userId])
  return [pref, next => void setSharePromptPref(userId, next)]
}

/** Nobody can open an activity that still waits for its approval. */
export function shouldOfferShare(
  pref: SharePromptPref,
  created: { moderation?: CreatedIntent['moderation'] } | null,
): boolean {
  return pref !== 'never' && created !== null && created.moderation?.status !== 'pending_review'
}

export const offerShareAfterPublish = offers.emit
export const onShareOffer = offers.on

export interface NextStep {
  step: SharePromptStep
  store?: SharePromptPref
}

export function nextSharePromptStep(step: SharePromptStep, action: SharePromptAction): NextStep {
  if (action === 'dismiss') return { step: 'closed' }
  if (step === 'ask' && action === 'yes') return { step: 'share' }
  if (step === 'ask' && action === 'no') return { step: 'future' }
  if (step === 'future' && action === 'keep_asking') return { step: 'closed', store: 'ask' }
  if (step === 'future' && action === 'stop_asking') return { step: 'off', store: 'never' }
  return { step }
}
