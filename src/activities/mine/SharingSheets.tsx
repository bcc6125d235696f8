import { useTranslation } from '../../i18n/i18n'
import type { MyActivity } from '../../services/records/myActivities'
import { activityTitle } from '../../ui/activityTypes'
import { ActivityQrModal } from '../sharing/ActivityQrModal'
import { ShareActivityModal } from '../sharing/ShareActivityModal'

export type SharingSheet = 'qr' | 'share'

export interface SharingSheetsProps {
  activity: MyActivity
  open: SharingSheet
  /** Null: closed. */
  onChange(open: SharingSheet | null): void
}

/** An activity's code, and the ways to pass its link on. Not in its card, which goes when the activity begins. */
export function SharingSheets({ activity, open, onChange }: SharingSheetsProps) {
  const { t } = useTranslation()
  const close = () => onChange(null)
  if (open === 'qr') {
    return <ActivityQrModal intentId={activity.id} title={activityTitle(t, activity)} onClose={close} />
  }
  const spots_left = Math.max(0, activity.max_participants - 1 - activity.participants.length)
  return (
    <ShareActivityModal
      activity={{ ...activity, spots_left }}
      onClose={close}
      onShowQr={() => onChange('qr')}
    />
  )
}
