import { type ReactNode, useEffect, useState } from 'react'
import { currentLanguage, useTranslation } from '../i18n/i18n'
import { checkRegion } from '../services/api'
import { onRegionBlocked, type RegionBlock, regionName } from '../services/signals'
import { Button } from '../ui/Button'
import { FullNotice, NoticeHint } from '../ui/FullNotice'
import { GlowIcon } from '../ui/GlowIcon'
import { useGuarded } from '../ui/useGuarded'

/** Lifted by any check that finds no block, also by a failed one: the next refusal brings it back. */
export function RegionGate({ children }: { children: ReactNode }) {
  const [block, setBlock] = useState<RegionBlock | null>(null)
  useEffect(() => {
    const stop = onRegionBlocked(setBlock)
    void checkRegion() // a block comes through the signal
    return stop
  }, [])
  const retry = useGuarded(async () => {
    if (!(await checkRegion())) setBlock(null)
  })
  if (!block) return children
  return <RegionNotSupportedScreen country={block.country} retrying={retry.busy} onRetry={retry.run} />
}

export interface RegionNotSupportedScreenProps {
  country: string | null
  retrying: boolean
  onRetry(): void
}

export function RegionNotSupportedScreen({ country, retrying, onRetry }: RegionNotSupportedScreenProps) {
  const { t } = useTranslation()
  const name = regionName(country, currentLanguage())
  return (
    <FullNotice
      role="alert"
      picture={<GlowIcon name="globe-outline" size="lg" />}
      title={t('region.title')}
      body={name ? t('region.bodyCountry', { country: name }) : t('region.body')}
    >
      <NoticeHint>{t('region.hint')}</NoticeHint>
      <Button
        label={t(retrying ? 'region.retrying' : 'region.retry')}
        disabled={retrying}
        onPress={onRetry}
      />
    </FullNotice>
  )
}
