import { type ErrorBoundaryProps, usePathname } from 'expo-router'
import { useCallback, useEffect } from 'react'
import { useTranslation } from '../i18n/i18n'
import { reportFailedScreen } from '../services/crashReports'
import { invalidateRecentGets } from '../services/recentGets'
import { Button } from '../ui/Button'
import { FullNotice } from '../ui/FullNotice'
import { Glyph } from '../ui/Glyph'
import { usePalette } from '../ui/theme'
import { useFresh } from '../ui/useFresh'
import { useGoBack } from '../ui/useGoBack'
import { setLiveModal } from './realtime/liveModal'

/** In place of a screen that can't be drawn. What lies around it stays. */
export function ScreenFailed({ error, retry }: ErrorBoundaryProps) {
  const { t } = useTranslation()
  const palette = usePalette()
  const goBack = useGoBack()
  const isHome = usePathname() === '/'
  useEffect(() => reportFailedScreen(error), [error])
  useFresh(
    useCallback(
      quietly => {
        if (quietly) void retry() // with what the server says by now
      },
      [retry],
    ),
  )
  const again = () => {
    setLiveModal(null) // it may be what failed
    invalidateRecentGets() // or what the server has said
    void retry()
  }
  return (
    <FullNotice
      role="alert"
      picture={<Glyph name="alert-circle-outline" size={48} color={palette.muted} />}
      body={t('errors.generic')}
    >
      <Button icon="refresh-outline" label={t('common.retry')} onPress={again} />
      {isHome ? null : <Button variant="secondary" label={t('common.back')} onPress={goBack} />}
    </FullNotice>
  )
}

/** For the root layout: holds for every screen below it. */
export const screenSettings = { screenErrorBoundary: ScreenFailed }
