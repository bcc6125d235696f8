import { SafetyTipsModal } from '../../account/safety/SafetyTipsModal'
import { useTranslation } from '../../i18n/i18n'
import { activityTitle } from '../../ui/activityTypes'
import { IMMEDIATE_MINUTES, SCHEDULED_MINUTES } from '../days/startTimes'
import { ConflictReplaceModal } from '../joining/ConflictReplaceModal'
import { conflictWhen } from '../joining/conflicts'
import { DestinationZoneModal } from '../places/DestinationZoneModal'
import type { FormStore } from './createForm'
import { customTitleOf, startOf } from './formRules'
import type { Publishing } from './usePublishing'

const MINUTE_MS = 60_000

export interface PublishDialogsProps {
  form: FormStore
  publishing: Publishing
  now: Date
}

/** What has to be answered on the way. The warning may open above the conflict that led to it. */
export function PublishDialogs({ form, publishing, now }: PublishDialogsProps) {
  const { t } = useTranslation()
  const { tips, conflict, zone } = publishing.questions
  const other = conflict?.conflict
  const incoming = () => {
    const all = form.get()
    const start = startOf(all, now)
    const minutes = all.day === 'now' ? IMMEDIATE_MINUTES : SCHEDULED_MINUTES
    const expires_at = new Date((start ?? now).getTime() + minutes * MINUTE_MS).toISOString()
    return {
      title: activityTitle(t, { activity_type: all.activityType ?? '', custom_title: customTitleOf(all) }),
      when: conflictWhen({ starts_at: start?.toISOString(), expires_at }, now),
    }
  }
  return (
    <>
      <SafetyTipsModal visible={tips !== null} onDone={publishing.readTips} />
      <ConflictReplaceModal
        existing={
          other ? { role: other.role, title: activityTitle(t, other), when: conflictWhen(other, now) } : null
        }
        incoming={other ? incoming() : { title: '', when: '' }}
        action="create"
        busy={publishing.busy}
        onKeep={() => publishing.drop('conflict')}
        onReplace={publishing.replace}
      />
      <DestinationZoneModal
        zone={zone?.zone ?? null}
        onConfirm={publishing.acknowledge}
        onCancel={() => publishing.drop('zone')}
      />
    </>
  )
}
