import { currentLanguage, useTranslation } from '../i18n/i18n'
import { openUrl } from '../platform/links'
import { apiBaseUrl } from '../services/baseUrl'
import { RowButton } from '../ui/RowButton'
import { type LegalWebPage, legalWebUrl } from './legalWebUrl'

/** A row that leads to the same document, or to how to delete an account, for whoever has no app at hand. */
export function LegalWebButton({ page }: { page: LegalWebPage }) {
  const { t } = useTranslation()
  return (
    <RowButton
      icon="globe-outline"
      label={t(page === 'account-deletion' ? 'legal.links.accountDeletion' : 'legal.links.viewOnWeb')}
      onPress={() => openUrl(legalWebUrl(apiBaseUrl(), page, currentLanguage())).catch(() => undefined)}
    />
  )
}
