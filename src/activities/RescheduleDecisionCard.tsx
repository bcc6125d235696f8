import type { RescheduleDecision } from '../services/records/myActivities'

export interface RescheduleDecisionCardProps {
  decision: RescheduleDecision
  /** Called with a confirmation to show once the answer has been accepted. */
  onDone(confirmation: string): void
}

export function RescheduleDecisionCard(_: RescheduleDecisionCardProps) {
  return null
}
