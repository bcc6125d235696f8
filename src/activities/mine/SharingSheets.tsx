import { useTranslation } from '../../i18n/i18n'
import type { MyActivity } from '../../services/records/myActivities'
import { activityTitle } from '../../ui/activityTypes'
import { ActivityQrModal } from '../sharing/ActivityQrModal'
import { ShareActivityModal } from '../sharing/ShareActivityModal'

export type SharingSheet = 'qr' | 'share'

export interface SharingSheetsProps {
  activity: MyActivity
  /** Null: none. */
  open: SharingSheet | null
  onChange(open: SharingSheet | null): void
}

/** An activity's code, and the ways to pass its link on. Not in its card, which goes when the activity begins. */
export function SharingSheets({ activity, open, onChange }: SharingSheetsProps) {
  const { t } = useTranslation()
  const spots_left = Math.max(0, activity.max_participants - 1 - activity.participants.length)
  const close = () => onChange(null)
  return (
    <>
      <ActivityQrModal
        intentId={open === 'qr' ? activity.id : null}
        title={activityTitle(t, activity)}
        onClose={close}
      />
      <ShareActivityModal
        activity={open === 'share' ? { ...activity, spots_left } : null}
        onClose={close}
        onShowQr={() => onChange('qr')}
      />
    </>
  )
}
