import { api } from '../../services/api'
import { useActiveIntent } from '../../shell/realtime/activeIntent'
import { UnfinishedTab } from '../../shell/UnfinishedTab'

const PLACE = { lat: 32.0013703, lng: 34.7327201 }

export function CreateIntent() {
  const { activeIntent, setFromCreated, refresh, cancel } = useActiveIntent()
  const create = async () => {
    const created = await api.createIntent({
      activity_type: 'walk',
      destination: { name: 'Promenade', ...PLACE },
      travel_mode: 'walking',
      target_gender: 'all',
      ...PLACE,
      ttl_minutes: 30,
      max_participants: 3,
    })
    await setFromCreated(created)
  }
  return (
    <UnfinishedTab
      title="tabs.create"
      holds={{ activeIntent }}
      actions={{ create, 'refresh activeIntent': refresh, cancel }}
    />
  )
}
