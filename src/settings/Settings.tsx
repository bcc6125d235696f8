import { useSession } from '../account/session'
import { isStepUpCancelled } from '../account/stepUp'
import { useTranslation } from '../i18n/i18n'
import { isDevelopment } from '../platform/build'
import { errorMessage } from '../services/errorMessage'
import { Button } from '../ui/Button'
import { showError } from '../ui/popups'
import { Screen } from '../ui/Screen'
import { useGuarded } from '../ui/useGuarded'

export function Settings() {
  return <Screen scroll>{isDevelopment ? <Trial /> : null}</Screen>
}

/** To try the ways out of an account while the settings are still to be built. */
function Trial() {
  const { t } = useTranslation()
  const { signOut, signOutEverywhere, deleteAccount } = useSession()
  const leave = useGuarded(async (way: () => Promise<void>) => {
    try {
      await way()
    } catch (error) {
      if (!isStepUpCancelled(error)) showError(errorMessage(t, error))
    }
  })
  return (
    <>
      <Button label={t('profile.signOut')} disabled={leave.busy} onPress={() => leave.run(signOut)} />
      <Button
        label={t('sessions.allTitle')}
        disabled={leave.busy}
        onPress={() => leave.run(signOutEverywhere)}
      />
      <Button
        label={t('account.delete.start')}
        disabled={leave.busy}
        onPress={() => leave.run(deleteAccount)}
      />
    </>
  )
}
