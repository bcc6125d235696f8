import {
  type AppLockPrefs,
  authenticateOwner,
  LOCK_AFTER_OPTIONS,
  lockAfterKey,
  saveAppLockPrefs,
  useAppLock,
} from '../account/appLock'
import { useTranslation } from '../i18n/i18n'
import { isDevelopment } from '../platform/build'
import { Button } from '../ui/Button'
import { showError } from '../ui/popups'
import { Screen } from '../ui/Screen'
import { useGuarded } from '../ui/useGuarded'

export function AppLockSettings() {
  return <Screen scroll>{isDevelopment ? <Trial /> : null}</Screen>
}

/** To try the lock while its settings are still to be built. */
function Trial() {
  const { t } = useTranslation()
  const { enabled, lockAfterSeconds } = useAppLock().prefs
  const change = useGuarded(async (part: Partial<AppLockPrefs>) => {
    const texts = { prompt: t('appLock.promptChange'), cancel: t('appLock.cancel') }
    if ((await authenticateOwner(texts)) !== 'success') {
      showError(t('appLock.failed'))
      return
    }
    await saveAppLockPrefs(part).catch(() => showError(t('errors.generic')))
  })
  return (
    <>
      <Button
        label={`${t('appLock.switch')}: ${enabled}`}
        disabled={change.busy}
        onPress={() => change.run({ enabled: !enabled })}
      />
      {LOCK_AFTER_OPTIONS.map(seconds => (
        <Button
          key={seconds}
          variant="secondary"
          icon={seconds === lockAfterSeconds ? 'checkmark-outline' : undefined}
          label={t(`appLock.after.${lockAfterKey(seconds)}`)}
          disabled={change.busy}
          onPress={() => change.run({ lockAfterSeconds: seconds })}
        />
      ))}
    </>
  )
}
