import { dayText } from '../i18n/dates'
import { t } from '../i18n/i18n'
import { ask } from '../platform/alert'
import { onSignOut } from '../services/resets'
import { createStore } from '../services/store'

/** What the user is told about the deletion of an account, until the app ends. */
export interface DeletionNotice {
  /** ISO 8601. */
  scheduledAt: string | null
  cancelled: boolean
}

const notice = createStore<DeletionNotice>({ scheduledAt: null, cancelled: false })

export const getDeletionNotice = notice.get
export const subscribeDeletionNotice = notice.subscribe
export const useDeletionNotice = notice.use
export const clearDeletionNotice = notice.reset

export function markDeletionScheduled(scheduledAt: string): void {
  notice.set({ scheduledAt, cancelled: false })
}

export function markDeletionCancelled(): void {
  notice.set({ scheduledAt: null, cancelled: true })
}

// the next one is not to be welcomed back; a date stays for the sign-in screen, where a deletion leads
onSignOut(() => {
  if (notice.get().cancelled) notice.reset()
})

/** Whether to call off the deletion, asked when its account signs in again. */
export async function askCancelDeletion(scheduledAt: string): Promise<boolean> {
  const answer = await ask(
    t('account.delete.promptTitle'),
    t('account.delete.promptBody', { date: dayText(scheduledAt) }),
    [
      { id: 'keep', text: t('account.delete.promptKeep'), style: 'destructive' },
      { id: 'cancel', text: t('account.delete.promptCancel') },
    ],
    false,
  )
  return answer === 'cancel'
}
