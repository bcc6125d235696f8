import { NotLoaded } from '../../ui/NotLoaded'
import { ActivityTagsField } from './ActivityTagsField'
import type { TagList } from './useActivityTags'

/** The field for a stored list, or what stands in its place until the list is here. */
export function LoadedTagsField({ list }: { list: TagList }) {
  return list.ready ? <ActivityTagsField list={list} /> : <NotLoaded error={list.error} load={list.retry} />
}
