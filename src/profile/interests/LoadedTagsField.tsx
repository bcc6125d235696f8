import { ActivityIndicator } from 'react-native'
import { useTranslation } from '../../i18n/i18n'
import type { TagKind } from '../../services/records/profile'
import { Button } from '../../ui/Button'
import { usePalette } from '../../ui/theme'
import { ActivityTagsField } from './ActivityTagsField'
import type { useActivityTags } from './useActivityTags'

/** The field for a stored list, or what stands in its place until the list is here. */
export function LoadedTagsField({ kind, list }: { kind: TagKind; list: ReturnType<typeof useActivityTags> }) {
  const { t } = useTranslation()
  const palette = usePalette()
  if (list.loading) return <ActivityIndicator color={palette.primary} aria-label={t('common.loading')} />
  if (list.loadFailed) {
    return <Button variant="secondary" label={t('common.retry')} onPress={() => void list.retry()} />
  }
  return <ActivityTagsField kind={kind} value={list.tags} onChange={list.setTags} disabled={list.busy} />
}
