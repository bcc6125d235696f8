import { type BareKey, useTranslation } from '../i18n/i18n'
import { Screen } from './Screen'

/** A screen that is still to be built. */
export function TitleOnly({ title }: { title: BareKey }) {
  const { t } = useTranslation()
  return <Screen title={t(title)} />
}
