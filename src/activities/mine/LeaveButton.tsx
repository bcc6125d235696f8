import { useTranslation } from '../../i18n/i18n'
import { errorMessage } from '../../services/errorMessage'
import type { Id } from '../../services/records/common'
import { useRealtime } from '../../shell/realtime/realtime'
import { showError } from '../../ui/popups'
import { useGuarded } from '../../ui/useGuarded'
import { useTwoTap } from '../../ui/useTwoTap'
import { isSettled } from '../changes/settled'
import { CardAction } from './CardAction'

export interface LeaveButtonProps {
  activityId: Id
  /** The host hasn't answered yet: it takes back the request. */
  pending?: boolean
  /** Never fails. */
  onLeft(): Promise<void>
}

export function LeaveButton({ activityId, pending = false, onLeft }: LeaveButtonProps) {
  const { t } = useTranslation()
  const { leave } = useRealtime()
  const leaving = useGuarded(async () => {
    try {
      await leave(activityId)
    } catch (error) {
      showError(errorMessage(t, error))
      if (!isSettled(error)) return
    }
    await onLeft()
  })
  const { asked, press } = useTwoTap(leaving.run, { lapses: false })
  const name = pending ? 'withdraw' : 'leave'
  return (
    <CardAction
      danger={asked ? 'asked' : true}
      busy={leaving.busy}
      label={t(asked ? `activitiesTab.${name}Confirm` : `activitiesTab.${name}`)}
      onPress={press}
    />
  )
}
