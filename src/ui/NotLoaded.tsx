import { ActivityIndicator } from 'react-native'
import { useTranslation } from '../i18n/i18n'
import { LoadErrorState } from './LoadErrorState'
import { usePalette } from './theme'

export interface NotLoadedProps {
  /** Why the last attempt failed; null while the first one is on its way. */
  error: string | null
  load(quietly?: boolean): unknown
}

/** In place of what has never been loaded yet. After a failure it tries again by itself when the app comes back. */
export function NotLoaded({ error, load }: NotLoadedProps) {
  const { t } = useTranslation()
  const palette = usePalette()
  if (error) return <LoadErrorState message={error} onRetry={load} />
  return <ActivityIndicator color={palette.primary} aria-label={t('common.loading')} />
}
