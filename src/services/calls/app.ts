import { request } from '../client'
import { path } from '../path'
import type {
  AppConfig,
  AppDetails,
  Broadcast,
  CrashReport,
  Holiday,
  NotificationPrefs,
  PrivacyPrefs,
} from '../records/app'
import type { ActivityType, Id } from '../records/common'

export const notificationsApi = {
  get: () => request<NotificationPrefs>('/api/v1/user/notifications'),

  update: (changes: Partial<NotificationPrefs>) =>
    request<NotificationPrefs>('/api/v1/user/notifications', { method: 'PUT', body: changes, repeats: true }),
}

export const privacyApi = {
  get: () => request<PrivacyPrefs>('/api/v1/user/privacy'),

  update: (changes: Partial<PrivacyPrefs>) =>
    request<PrivacyPrefs>('/api/v1/user/privacy', { method: 'PUT', body: changes, repeats: true }),
}

/** The server words its greetings and announcements in these two languages. */
function inRegion(language: string, region?: string | null) {
  return { lang: language === 'he' ? 'he' : 'en', region: region || undefined }
}

export const holidayApi = {
  current: (language: string, region?: string | null) =>
    request<{ holiday?: Holiday | null }>('/api/v1/app/holiday', { query: inRegion(language, region) }),
}

export const broadcastsApi = {
  active: (language: string, region?: string | null) =>
    request<{ broadcasts: Broadcast[] }>('/api/v1/broadcasts/active', { query: inRegion(language, region) }),
}

export const appConfigApi = {
  me: () => request<AppConfig>('/api/v1/users/me/app-config'),
}

/** A message is optional: one of blanks alone is none. */
function withMessage<Report extends { message?: string }>({ message, ...report }: Report) {
  const text = message?.trim()
  return text ? { ...report, message: text } : report
}

export const supportApi = {
  sendAppReport: (report: { message?: string; details: AppDetails }) =>
    request<null>('/api/v1/support/app-report', { method: 'POST', body: withMessage(report) }),

  requestReview: (review: { intent_id: Id; message?: string; details: AppDetails }) =>
    request<null>('/api/v1/support/review-request', {
      method: 'POST',
      body: withMessage(review),
      repeats: true,
    }),

  reviewRequestStatus: (activityId: Id) =>
    request<{ reason_label: string; requested: boolean }>(path`/api/v1/support/review-request/${activityId}`),

  sendCrashReport: (report: CrashReport) =>
    request<null>('/api/v1/support/crash-report', { method: 'POST', body: report }),
}

export const feedbackApi = {
  sendIdea: (text: string) =>
    request<null>('/api/v1/feedback/ideas', { method: 'POST', body: { body: text } }),

  /** Only helps the server to choose better cards. Never fails. */
  cardDismissed: async (activityType: ActivityType): Promise<void> => {
    await request('/api/v1/feedback/card-dismissed', {
      method: 'POST',
      body: { activity_type: activityType },
    }).catch(() => undefined)
  },
}
