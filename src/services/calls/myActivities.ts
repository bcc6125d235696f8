import { request } from '../client'
import { path } from '../path'
import type { Id, Iso } from '../records/common'
import type {
  ActivityEdit,
  EditReply,
  MyActivities,
  ReschedulePreview,
  SuggestionBody,
} from '../records/myActivities'

export const activitiesApi = {
  mine: () => request<MyActivities>('/api/v1/activities/me'),

  /** `scheduled_at` null: now. */
  previewReschedule: (activityId: Id, change: { scheduled_at: Iso | null; ttl_minutes: number }) =>
    request<ReschedulePreview>(path`/api/v1/intents/${activityId}/reschedule/preview`, {
      method: 'POST',
      body: change,
      repeats: true,
    }),

  edit: (activityId: Id, changes: ActivityEdit) =>
    request<EditReply>(path`/api/v1/intents/${activityId}`, { method: 'PATCH', body: changes }),

  suggestChange: (activityId: Id, proposal: SuggestionBody) =>
    request<null>(path`/api/v1/activities/${activityId}/suggest-change`, {
      method: 'POST',
      body: proposal,
      repeats: ['suggestion_pending'],
    }),

  respondSuggestion: (activityId: Id, suggestionId: Id, action: 'approve' | 'reject') =>
    request<{ edit?: EditReply } | null>(
      path`/api/v1/activities/${activityId}/suggestions/${suggestionId}/respond`,
      { method: 'POST', body: { action }, repeats: ['suggestion_already_handled'] },
    ),

  respondReschedule: (activityId: Id, action: 'accept' | 'decline') =>
    request<null>(path`/api/v1/intents/${activityId}/reschedule/respond`, {
      method: 'POST',
      body: { action },
      repeats: ['reschedule_not_found'],
    }),
}
