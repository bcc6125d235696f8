import { useTranslation } from '../i18n/i18n'
import { Screen } from './Screen'

/** A screen that is still to be built. */
export function TitleOnly({ title }: { title: string }) {
  const { t } = useTranslation()
  return <Screen title={t(title as never)} />
}
