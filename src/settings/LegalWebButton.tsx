import { currentLanguage, useTranslation } from '../i18n/i18n'
import { openUrl } from '../platform/links'
import { apiBaseUrl } from '../services/baseUrl'
import { Button } from '../ui/Button'
import { type LegalWebPage, legalWebUrl } from './legalWebUrl'

/** The same document, or how to delete an account, for whoever has no app at hand. */
export function LegalWebButton({ page }: { page: LegalWebPage }) {
  const { t } = useTranslation()
  return (
    <Button
      variant="secondary"
      icon="globe-outline"
      label={t(page === 'account-deletion' ? 'legal.links.accountDeletion' : 'legal.links.viewOnWeb')}
      onPress={() => openUrl(legalWebUrl(apiBaseUrl(), page, currentLanguage())).catch(() => undefined)}
    />
  )
}
