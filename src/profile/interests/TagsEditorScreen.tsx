import { useTranslation } from '../../i18n/i18n'
import type { TagKind } from '../../services/records/profile'
import { Button } from '../../ui/Button'
import { ErrorPopup } from '../../ui/ErrorBanner'
import { Screen } from '../../ui/Screen'
import { useGoBack } from '../../ui/useGoBack'
import { useGuarded } from '../../ui/useGuarded'
import { LoadedTagsField } from './LoadedTagsField'
import { TagSuggestionsRow } from './TagSuggestionsRow'
import { addSuggestion, type TagSuggestion } from './tags'
import { useActivityTags } from './useActivityTags'

function TagsEditorScreen({ kind }: { kind: TagKind }) {
  const { t } = useTranslation()
  const list = useActivityTags({ kind })
  const goBack = useGoBack()
  const save = useGuarded(async () => {
    if (await list.save()) goBack()
  })

  /** A suggestion is stored at once, and with it whatever else has been changed. */
  const take = (suggestion: TagSuggestion) => list.save(addSuggestion(list.tags, suggestion))

  return (
    <Screen scroll>
      <LoadedTagsField list={list} />
      {list.ready && kind !== 'topic_avoid' ? (
        <TagSuggestionsRow kind={kind} current={list.tags} onAdd={take} disabled={list.busy} />
      ) : null}
      <ErrorPopup message={list.error} />
      <Button
        label={t(list.busy ? 'common.loading' : 'settings.activities.save')}
        disabled={list.busy || !list.changed}
        onPress={save.run}
      />
    </Screen>
  )
}

export function ActivitiesEditor() {
  return <TagsEditorScreen kind="activity" />
}

export function TopicsLoveEditor() {
  return <TagsEditorScreen kind="topic_love" />
}

export function TopicsToAvoidEditor() {
  return <TagsEditorScreen kind="topic_avoid" />
}
