import { expect, test } from 'vitest'
import { dataExportView, exportPasswordOf } from './dataExport'

const now = new Date('2026-06-10T12:00:00Z')
const later = '2026-06-11T12:00:00Z'
const earlier = '2026-06-10T10:00:00Z'
const base = { email_masked: 'd***@mevra.test', can_request: false, delay_minutes: 10, retry_at: later }
const sent = { status: 'sent' as const, requested_at: earlier, sent_at: earlier, zip_password: 'otter-42' }

test.each([
  [
    'on its way',
    { request: { status: 'queued', requested_at: earlier, send_after: later } },
    'pending',
    { overdue: false },
  ],
  [
    'due, without a time',
    { request: { status: 'queued', requested_at: 'soon' } },
    'pending',
    { overdue: true },
  ],
  ['no address', { email_masked: '' }, 'no_email', {}],
  ['allowed', { can_request: true, delay_minutes: 2.5 }, 'idle', { delayMinutes: 3 }],
  ['the wait is over', { retry_at: earlier, delay_minutes: -4 }, 'idle', { delayMinutes: 1 }],
  [
    'the last one failed',
    { can_request: true, request: { status: 'failed', requested_at: earlier } },
    'idle',
    { lastFailed: true },
  ],
  ['sent today', { request: sent }, 'sent', { sentAt: new Date(earlier) }],
  ['sent, nobody knows when', { request: { ...sent, sent_at: '' } }, 'limited', { retryAt: new Date(later) }],
] as const)('dataExportView: %s', (_, status, kind, more) => {
  expect(dataExportView({ ...base, ...status }, now)).toMatchObject({ kind, ...more })
})

test('the password of the copy that was sent', () => {
  expect(exportPasswordOf({ ...base, email_masked: '', request: sent })).toBe('otter-42')
  expect(exportPasswordOf({ ...base, request: { ...sent, status: 'queued' } })).toBeNull()
  expect(exportPasswordOf({ ...base, request: { ...sent, zip_password: '' } })).toBeNull()
})
