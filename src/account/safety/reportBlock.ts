import { codeOf, sessionEnded } from '../../services/client'
import type { ReportInput, ReportReply } from '../../services/records/account'
import type { Id } from '../../services/records/common'
import { sessionGuard } from '../../services/sessionGuard'
import { noteBlocked } from './blockedPeople'

export type ReportReason = ReportInput['reason']
/** Where a report starts. */
export type ReportSource = NonNullable<ReportInput['source']>

/** In the order in which they are offered. */
export const REPORT_REASONS = [
  'harassment',
  'incitement_or_organizing',
  'harmful_activity',
  'inappropriate_content',
  'fake_profile',
  'other',
] as const satisfies ReportReason[]

export const REPORT_DETAILS_MAX = 500

export interface ReportForm {
  block: boolean
  report: boolean
  reason: ReportReason | null
  /** As typed. */
  details: string
}

export type ReportPlan = { kind: 'block' } | { kind: 'report'; input: ReportInput }

export interface ReportBlockOutcome {
  blocked: boolean
  /** False also when the server has had a report before. */
  reported: boolean
  alreadyReported: boolean
  /** The two were in a live meetup: the server has removed the person from it and alerted its team. */
  liveMeetup?: true
}

export interface ReportBlockCalls {
  report(userId: Id, input: ReportInput): Promise<ReportReply | null>
  block(userId: Id): Promise<unknown>
}

export function canSubmit({ block, report, reason, details }: ReportForm): boolean {
  if (!block && !report) return false
  if (report && !reason) return false
  return details.trim().length <= REPORT_DETAILS_MAX
}

/** Reporting and blocking together is one call. Null: the form can't be sent yet. */
export function planReportBlock(
  form: ReportForm,
  { source, roomId }: { source?: ReportSource; roomId?: Id } = {},
): ReportPlan | null {
  if (!canSubmit(form)) return null
  const { report, reason, block } = form
  if (!report || !reason) return { kind: 'block' }
  const details = form.details.trim()
  return {
    kind: 'report',
    input: {
      reason,
      block,
      ...(details && { details }),
      ...(source && { source }),
      ...(roomId && { room_id: roomId }),
    },
  }
}

export async function runReportBlock(
  plan: ReportPlan,
  userId: Id,
  calls: ReportBlockCalls,
): Promise<ReportBlockOutcome> {
  const isMine = sessionGuard()
  const outcome = await run(plan, userId, calls)
  if (outcome.blocked && isMine()) noteBlocked(userId)
  return outcome
}

async function run(plan: ReportPlan, userId: Id, calls: ReportBlockCalls): Promise<ReportBlockOutcome> {
  if (plan.kind === 'block') {
    await calls.block(userId)
    return { blocked: true, reported: false, alreadyReported: false }
  }
  const { input } = plan
  const isMine = sessionGuard()
  try {
    const reply = await calls.report(userId, input)
    return {
      blocked: reply?.blocked ?? input.block,
      reported: true,
      alreadyReported: false,
      ...(reply?.live_meetup === true && { liveMeetup: true }),
    }
  } catch (error) {
    if (codeOf(error) !== 'already_reported') throw error
    if (!isMine()) throw sessionEnded() // the next user would block them
    // that refusal blocks nobody, whatever it says of the first report
    if (input.block) await calls.block(userId)
    return { blocked: input.block, reported: false, alreadyReported: true }
  }
}

/** Picks the main text of what was done: `report.done_<notice>`. */
export function outcomeNotice(outcome: ReportBlockOutcome): 'already_reported' | 'reported' | 'blocked' {
  if (outcome.alreadyReported) return 'already_reported'
  return outcome.reported ? 'reported' : 'blocked'
}
