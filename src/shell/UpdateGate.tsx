import { type ReactNode, useEffect, useState } from 'react'
import { useTranslation } from '../i18n/i18n'
import { app } from '../platform/device'
import { openUrl } from '../platform/links'
import { checkAppVersion } from '../services/api'
import { APP_VERSION } from '../services/client'
import { onUpdateRequired } from '../services/signals'
import { Button } from '../ui/Button'
import { FullNotice } from '../ui/FullNotice'
import { GlowIcon } from '../ui/GlowIcon'
import { type StoreLinks, storeLinks } from './storeLinks'

async function openStore({ primary, fallback }: StoreLinks): Promise<void> {
  await openUrl(primary)
    .catch(() => openUrl(fallback))
    .catch(() => undefined)
}

/** Once the server no longer serves this version, nothing but an update helps: not before the next start. */
export function UpdateGate({ children }: { children: ReactNode }) {
  const { t } = useTranslation()
  const [minVersion, setMinVersion] = useState<string | null>(null)
  useEffect(() => {
    let here = true
    const stop = onUpdateRequired(version => setMinVersion(version || '?'))
    void checkAppVersion().then(reply => {
      if (here && reply?.update_required && reply.min_supported) setMinVersion(reply.min_supported)
    })
    return () => {
      here = false
      stop()
    }
  }, [])

  if (!minVersion) return children
  const links = storeLinks('android', { androidPackage: app.packageName })
  return (
    <FullNotice
      role="alert"
      picture={<GlowIcon name="arrow-up-circle-outline" size="lg" />}
      title={t('update.title')}
      body={t('update.body', { current: APP_VERSION, min: minVersion })}
    >
      {links ? <Button label={t('update.openStore')} onPress={() => void openStore(links)} /> : null}
    </FullNotice>
  )
}
