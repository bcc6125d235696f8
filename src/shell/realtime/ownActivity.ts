import { rememberMeetupSpot } from '../../location/meetupSpots'
import { storage } from '../../platform/storage'
import { api } from '../../services/api'
import { ApiError } from '../../services/client'
import { createLoader } from '../../services/loader'
import { parseJson } from '../../services/parseJson'
import type { CreatedIntent, ModerationStatus } from '../../services/records/activities'
import type { ActivityType, Id, Iso } from '../../services/records/common'
import { createStore } from '../../services/store'

export interface ActiveIntent {
  id: Id
  activity_type: ActivityType
  description?: string | null
  expires_at: Iso
  lat?: number
  lng?: number
  status: ModerationStatus
}

const keyOf = (userId: Id) => `mevra.activeIntent.${userId}`

export async function loadActiveIntent(userId: Id): Promise<ActiveIntent | null> {
  const record = parseJson(await storage.get(keyOf(userId)).catch(() => null)) as ActiveIntent | null
  return record && Date.parse(record.expires_at) > Date.now() ? record : null
}

export function saveActiveIntent(userId: Id, record: ActiveIntent): Promise<void> {
  return storage.set(keyOf(userId), JSON.stringify(record))
}

export function clearActiveIntent(userId: Id): Promise<void> {
  return storage.remove(keyOf(userId))
}

const isMissing = (error: unknown) => error instanceof ApiError && error.code === 'intent_not_found'

/** The last activity that a user opened, as long as it is on. It is kept on the phone, so that it outlives a restart. */
export function createOwnActivity(userId: Id) {
  const current = createStore<ActiveIntent | null>(null)
  let expiry: ReturnType<typeof setTimeout> | undefined
  let running = false

  function show(record: ActiveIntent | null): void {
    current.set(record)
    clearTimeout(expiry)
    if (!record) return
    const leftMs = Date.parse(record.expires_at) - Date.now()
    expiry = setTimeout(() => change(null).catch(() => undefined), Math.max(leftMs, 0) || 0) // unreadable: at once
  }

  async function put(record: ActiveIntent | null): Promise<void> {
    if (!running) return // the user has left, and so has what the phone kept of them
    show(record)
    if (!record) return clearActiveIntent(userId)
    const { id, lat, lng, expires_at } = record
    if (lat !== undefined && lng !== undefined) rememberMeetupSpot(id, { lat, lng }, expires_at)
    await saveActiveIntent(userId, record)
  }

  function change(record: ActiveIntent | null): Promise<void> {
    checking.outdate()
    return put(record)
  }

  /** What the server makes of a record; undefined: it can't be reached. */
  async function check(record: ActiveIntent): Promise<ActiveIntent | null | undefined> {
    try {
      const { moderation, expires_at, lat, lng } = await api.getIntent(record.id)
      return { ...record, status: moderation.status, expires_at, lat, lng }
    } catch (error) {
      return isMissing(error) ? null : undefined
    }
  }

  const checking = createLoader(async isCurrent => {
    const record = current.get() ?? (await loadActiveIntent(userId))
    const checked = record && (await check(record))
    if (!isCurrent() || !running) return
    if (checked !== undefined) await put(checked)
    else if (record !== current.get()) show(record)
  })

  return {
    get: current.get,
    use: current.use,

    /** Gives what ends it. */
    start(): () => void {
      running = true
      checking.load().catch(() => undefined)
      return () => {
        running = false
        checking.drop()
        clearTimeout(expiry)
      }
    },

    refresh: checking.load,

    setFromCreated(created: CreatedIntent): Promise<void> {
      const { id, activity_type, description, expires_at, lat, lng, moderation } = created
      const status = moderation?.status ?? 'approved'
      return change({ id, activity_type, description, expires_at, lat, lng, status })
    },

    async cancel(): Promise<void> {
      const record = current.get()
      if (!record) return
      try {
        await api.deleteIntent(record.id)
      } catch (error) {
        if (!isMissing(error)) throw error
      }
      if (current.get()?.id === record.id) await change(null)
    },
  }
}

export type OwnActivity = ReturnType<typeof createOwnActivity>
