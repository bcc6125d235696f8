import { request } from '../client'
import { path } from '../path'
import type {
  Appeal,
  AppealStatus,
  DataExportStatus,
  DeviceSession,
  LegalStatus,
  MfaChallenge,
  RecoveryCodes,
  ReportInput,
  ReportReply,
  SecondFactorStatus,
  SignInReply,
  StepUpSent,
  TotpEnrolment,
} from '../records/account'
import type { Id, Iso } from '../records/common'
import { acceptBody, type TermsAnswers, TOS_VERSION } from '../signals'

/** Nobody can sign in without agreeing: the screen says so above its buttons. */
const CONSENT = { tos_accepted: true, tos_version: TOS_VERSION, is_over_18: true }

export function isMfaChallenge(reply: unknown): reply is MfaChallenge {
  return Object(reply).mfa_required === true
}

export const accountCalls = {
  requestEmailOtp: (email: string, locale: string) =>
    request<{ resend_in: number }>('/api/v1/auth/email/request-otp', {
      method: 'POST',
      body: { email, locale },
      anonymous: true,
    }),

  verifyEmailOtp: (email: string, code: string) =>
    request<SignInReply | MfaChallenge>('/api/v1/auth/email/verify-otp', {
      method: 'POST',
      body: { email, code, ...CONSENT },
      anonymous: true,
    }),

  googleNonce: () =>
    request<{ nonce: string }>('/api/v1/auth/google/nonce', { method: 'POST', anonymous: true }),

  signInWithGoogle: (idToken: string) =>
    request<SignInReply | MfaChallenge>('/api/v1/auth/google', {
      method: 'POST',
      body: { idToken, ...CONSENT },
      anonymous: true,
    }),

  mfaVerify: (mfaToken: string, code: string) =>
    request<SignInReply>('/api/v1/auth/mfa/verify', {
      method: 'POST',
      body: { mfa_token: mfaToken, code },
      anonymous: true,
    }),

  mfaResend: (mfaToken: string) =>
    request<null>('/api/v1/auth/mfa/resend', {
      method: 'POST',
      body: { mfa_token: mfaToken },
      anonymous: true,
    }),

  registerPushToken: (pushToken: string) =>
    request<{ push_enabled: boolean }>('/api/v1/users/me/push-token', {
      method: 'POST',
      body: { push_token: pushToken },
    }),

  /** May ask for a step-up code. */
  deleteAccount: () =>
    request<{ scheduled_deletion_at: Iso }>('/api/v1/users/me', {
      method: 'DELETE',
      body: { confirm: 'DELETE_MY_ACCOUNT' },
      repeats: true,
    }),

  cancelDeletion: () => request<null>('/api/v1/users/me/deletion/cancel', { method: 'POST', repeats: true }),
}

export const securityApi = {
  mfaStatus: () => request<SecondFactorStatus>('/api/v1/users/me/mfa'),

  /** May ask for a step-up code. */
  mfaBegin: () =>
    request<TotpEnrolment>('/api/v1/users/me/mfa/totp/begin', { method: 'POST', body: {}, repeats: true }),

  mfaConfirm: (code: string) =>
    request<RecoveryCodes>('/api/v1/users/me/mfa/totp/confirm', { method: 'POST', body: { code } }),

  mfaDisable: (code: string) =>
    request<null>('/api/v1/users/me/mfa/totp/disable', { method: 'POST', body: { code } }),

  /** New ones; the old ones stop working. */
  mfaRecoveryCodes: (code: string) =>
    request<RecoveryCodes>('/api/v1/users/me/mfa/recovery-codes', { method: 'POST', body: { code } }),

  sessions: () => request<{ sessions: DeviceSession[] }>('/api/v1/users/me/sessions'),

  revokeSession: (sessionId: string) =>
    request<null>(path`/api/v1/users/me/sessions/${sessionId}`, { method: 'DELETE', repeats: true }),

  /** This device too. May ask for a step-up code. */
  revokeAllSessions: () =>
    request<null>('/api/v1/users/me/sessions/revoke-all', { method: 'POST', body: {} }),

  requestStepUp: () => request<StepUpSent>('/api/v1/users/me/step-up/request', { method: 'POST', body: {} }),

  verifyStepUp: (code: string) =>
    request<null>('/api/v1/users/me/step-up/verify', { method: 'POST', body: { code } }),
}

/** For a suspended user, who has no session but the token that came with the refusal. */
export const appealsApi = {
  status: (appealToken: string) => request<AppealStatus>('/api/v1/appeals/me', { bearer: appealToken }),

  submit: (appealToken: string, details: string) =>
    request<Appeal>('/api/v1/appeals', { method: 'POST', body: { details }, bearer: appealToken }),
}

export const reportsApi = {
  report: (userId: Id, report: ReportInput) =>
    request<ReportReply>(path`/api/v1/users/${userId}/report`, {
      method: 'POST',
      body: report,
      changes: 'friends',
      repeats: true,
    }),
}

export const legalApi = {
  status: () => request<LegalStatus>('/api/v1/legal/status'),

  accept: (answers: TermsAnswers) =>
    request<LegalStatus>('/api/v1/legal/accept', {
      method: 'POST',
      body: acceptBody(answers),
      repeats: true,
    }),
}

export const dataExportApi = {
  status: () => request<DataExportStatus>('/api/v1/users/me/data-export'),

  /** May ask for a step-up code. */
  request: () =>
    request<null>('/api/v1/users/me/data-export', { method: 'POST', body: {}, repeats: ['export_pending'] }),

  cancel: () =>
    request<null>('/api/v1/users/me/data-export', { method: 'DELETE', repeats: ['export_not_found'] }),
}
