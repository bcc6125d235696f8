import { t } from '../../i18n/i18n'
import { openAppSettings } from '../../platform/links'
import { showError } from '../../ui/popups'

/** Nobody knows where the user is, and what they open must not lie somewhere else. */
export function tellNoPosition(): void {
  showError(t('create.noLocation'), {
    label: t('capture.openSettings'),
    onPress: () => void openAppSettings().catch(() => undefined),
  })
}
