import type { TagKind } from '../../services/records/profile'
import { NotLoaded } from '../../ui/NotLoaded'
import { ActivityTagsField } from './ActivityTagsField'
import type { useActivityTags } from './useActivityTags'

/** The field for a stored list, or what stands in its place until the list is here. */
export function LoadedTagsField({ kind, list }: { kind: TagKind; list: ReturnType<typeof useActivityTags> }) {
  if (!list.ready) return <NotLoaded error={list.error} load={list.retry} />
  return (
    <ActivityTagsField
      kind={kind}
      value={list.tags}
      onChange={list.setTags}
      typed={list.typed}
      disabled={list.busy}
    />
  )
}
