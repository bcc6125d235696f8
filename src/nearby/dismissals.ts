import { useCallback, useEffect, useState } from 'react'
import { storage } from '../platform/storage'
import { feedbackApi } from '../services/api'
import { parseJson } from '../services/parseJson'
import type { Intent } from '../services/records/activities'
import type { ActivityType, Id } from '../services/records/common'
import { sessionGuard } from '../services/sessionGuard'
import { createStore } from '../services/store'
import { messageDuration, useAccessibility } from '../ui/accessibility'

/** Of an activity whose end can't be read. */
const DAY_MS = 86_400_000
const KEPT = 300
const UNDO_MS = 5000
/** What the server can count; anything else is a text of its host's. */
const REPORTED = /^[a-z][a-z0-9_]{1,39}$/

/** Until when each activity is remembered. */
type Entries = ReadonlyMap<Id, number>
type Change = (entries: Entries) => Entries

function prune(entries: Iterable<[Id, unknown]>, now: number): Entries {
  const lasting = [...entries].filter(
    (entry): entry is [Id, number] => typeof entry[1] === 'number' && entry[1] > now,
  )
  return new Map(lasting.sort(([, a], [, b]) => b - a).slice(0, KEPT))
}

/** The activities that a user doesn't want to see, kept on the phone until they are over. */
export function createDismissals(userId: Id) {
  const key = `mevra.dismissedIntents.${userId}`
  const isMine = sessionGuard()
  const entries = createStore<Entries>(new Map())
  /** Made before the phone had told what it keeps; null: it has. */
  let early: Change[] | null = []

  function save(): void {
    if (!isMine()) return // the account's data is gone from the phone, and stays away
    storage.set(key, JSON.stringify(Object.fromEntries(entries.get()))).catch(() => undefined)
  }
  function change(apply: Change): void {
    entries.set(apply(entries.get()))
    if (early) early.push(apply)
    else save()
  }

  return {
    get: entries.get,
    use: entries.use,

    async load(): Promise<void> {
      const stored = parseJson(await storage.get(key).catch(() => null))
      if (!early) return
      const changes = early
      early = null
      const kept = prune(Object.entries(Object(stored)), Date.now())
      entries.set(changes.reduce((now, apply) => apply(now), kept))
      if (changes.length > 0) save()
    },

    dismiss({ id, expires_at }: Pick<Intent, 'id' | 'expires_at'>): void {
      const now = Date.now()
      const until = Date.parse(expires_at) || now + DAY_MS
      change(before => prune([...before, [id, until]], now))
    },

    undo(id: Id): void {
      change(before => new Map([...before].filter(([dismissed]) => dismissed !== id)))
    },
  }
}

function report(activityType: ActivityType): void {
  if (REPORTED.test(activityType)) void feedbackApi.cardDismissed(activityType)
}

/** Dismissing can be undone for a while; only then does the server hear of it. */
export function useDismissals(userId: Id) {
  const { screenReader } = useAccessibility().effective
  const [dismissals] = useState(() => createDismissals(userId))
  const dismissed = dismissals.use()
  const [latest, setLatest] = useState<Intent | null>(null)
  useEffect(() => void dismissals.load(), [dismissals])
  useEffect(() => {
    if (!latest) return
    const close = () => {
      setLatest(null)
      report(latest.activity_type)
    }
    const timer = setTimeout(close, messageDuration(UNDO_MS, screenReader))
    return () => clearTimeout(timer)
  }, [latest, screenReader])

  const dismiss = useCallback(
    (intent: Intent) => {
      if (latest) report(latest.activity_type)
      dismissals.dismiss(intent)
      setLatest(intent)
    },
    [dismissals, latest],
  )
  const undo = () => {
    if (latest) dismissals.undo(latest.id)
    setLatest(null)
  }
  return { dismissed, dismiss, undo: latest ? undo : null }
}
