import { dateText, timeText } from '../i18n/dates'
import type { DataExportStatus } from '../services/records/account'
import type { Iso } from '../services/records/common'

export type DataExportView =
  | { kind: 'pending'; email: string | null; sendBy: Date; overdue: boolean }
  | { kind: 'no_email' }
  | { kind: 'idle'; email: string; delayMinutes: number; lastFailed: boolean }
  | { kind: 'sent'; email: string; sentAt: Date; retryAt: Date }
  | { kind: 'limited'; email: string; retryAt: Date }

function timeOf(text: Iso | undefined): Date | null {
  const date = new Date(text || Number.NaN)
  return Number.isNaN(date.getTime()) ? null : date
}

export function dataExportView(status: DataExportStatus, now = new Date()): DataExportView {
  const { request, email_masked: email } = status
  if (request?.status === 'queued') {
    const sendBy = timeOf(request.send_after) ?? timeOf(request.requested_at) ?? now
    return { kind: 'pending', email: email || null, sendBy, overdue: sendBy <= now }
  }
  if (!email) return { kind: 'no_email' }

  const retryAt = timeOf(status.retry_at)
  if (status.can_request || !retryAt || retryAt <= now) {
    const delayMinutes = Math.max(1, Math.round(status.delay_minutes || 0))
    return { kind: 'idle', email, delayMinutes, lastFailed: request?.status === 'failed' }
  }
  const sentAt = request?.status === 'sent' ? timeOf(request.sent_at) : null
  return sentAt ? { kind: 'sent', email, sentAt, retryAt } : { kind: 'limited', email, retryAt }
}

/** Opens the last copy that went out, whatever may be asked for now. */
export function exportPasswordOf({ request }: DataExportStatus): string | null {
  return (request?.status === 'sent' && request.zip_password) || null
}

/** 09:05 today, "Tue 09:05" on another day. */
export function formatExportTime(time: Date, now: Date): string {
  const clock = timeText(time)
  const isToday = time.toDateString() === now.toDateString()
  return isToday ? clock : `${dateText(time, { weekday: 'short' })} ${clock}`
}
