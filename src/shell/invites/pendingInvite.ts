import { loadApplication } from '../../platform/device'
import { storage } from '../../platform/storage'
import { createBus } from '../../services/bus'
import { isWithin } from '../../services/isWithin'
import { parseJson } from '../../services/parseJson'
import { inviteCodeFromReferrer } from './inviteLinks'

/** The invitation that waits until its reader is signed in. */
export interface PendingInvite {
  code: string
  saved_at: number
}

const STORAGE_KEY = 'mevra.pendingInvite'
const REFERRER_READ_KEY = 'mevra.deferredInviteChecked'
export const PENDING_INVITE_TTL_MS = 24 * 60 * 60 * 1000

let waiting: PendingInvite | null = null
const invited = createBus<[code: string]>()

export const onPendingInvite = invited.on

export function isFreshInvite(savedAt: unknown, now: number): boolean {
  return typeof savedAt === 'number' && isWithin(PENDING_INVITE_TTL_MS, savedAt, now)
}

/** Without telling anybody, who would only try it again at once. */
export function restorePendingInvite(code: string): void {
  waiting = { code, saved_at: Date.now() }
  storage.set(STORAGE_KEY, JSON.stringify(waiting)).catch(() => undefined)
}

/** Answers whether a screen is there that takes it. */
export function savePendingInvite(code: string): boolean {
  restorePendingInvite(code)
  invited.emit(code)
  return invited.hasListeners()
}

export function clearPendingInvite(): void {
  waiting = null
  storage.remove(STORAGE_KEY).catch(() => undefined)
}

/** After a restart only the storage knows it. */
async function recall(): Promise<void> {
  if (waiting) return
  const text = await storage.get(STORAGE_KEY).catch(() => null)
  const stored = parseJson(text) as PendingInvite | null
  if (typeof stored?.code === 'string') waiting ??= stored // a link that came in meanwhile is newer
}

const freshCode = () => (waiting && isFreshInvite(waiting.saved_at, Date.now()) ? waiting.code : null)

export async function peekPendingInvite(): Promise<string | null> {
  await recall()
  return freshCode()
}

export async function takePendingInvite(): Promise<string | null> {
  await recall()
  const code = freshCode()
  clearPendingInvite()
  return code
}

/** The invitation that led to the store, and from there to this installation. */
export async function claimInstallReferrer(): Promise<string | null> {
  try {
    if (await storage.get(REFERRER_READ_KEY)) return null
    await storage.set(REFERRER_READ_KEY, '1') // first, so that it is read once whatever happens
    const code = inviteCodeFromReferrer((await loadApplication()?.installReferrer()) ?? '')
    if (code) savePendingInvite(code)
    return code
  } catch {
    return null
  }
}

/** `failed`: the server could not be asked. `left`: whoever opened it has gone, and another one takes over. */
export type Opening = 'done' | 'failed' | 'left'

/** Opens the invitation that waits, and then each that came in meanwhile. */
export async function openPendingInvites(open: (code: string) => Promise<Opening>): Promise<void> {
  await claimInstallReferrer()
  for (;;) {
    const code = await takePendingInvite()
    if (!code) return
    const opening = await open(code)
    const newer = await peekPendingInvite()
    if (opening === 'left') {
      if (!newer) savePendingInvite(code)
      return
    }
    if (opening === 'failed' && !newer) {
      restorePendingInvite(code) // for later: tried again at once, it would fail without end
      return
    }
  }
}
