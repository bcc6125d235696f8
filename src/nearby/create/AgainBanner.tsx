import { useTranslation } from '../../i18n/i18n'
import { ErrorBanner } from '../../ui/ErrorBanner'
import type { FormStore } from './createForm'
import { againOf } from './formRules'

/** The form is filled already, with what it was last time. */
export function AgainBanner({ form }: { form: FormStore }) {
  const { t } = useTranslation()
  const again = form.use(againOf)
  if (!again) return null
  const names = again.names.join(', ')
  return <ErrorBanner tone="info" message={names ? t('again.banner', { names }) : t('again.bannerNobody')} />
}
