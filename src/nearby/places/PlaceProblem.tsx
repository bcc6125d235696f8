import { useTranslation } from '../../i18n/i18n'
import { Problem } from '../create/formTexts'
import type { PlaceChoice } from './usePlaceChoice'

/** What there is to do about a place before its form can be sent. */
export function PlaceProblem({ unsettled }: Pick<PlaceChoice, 'unsettled'>) {
  const { t } = useTranslation()
  if (unsettled === null || unsettled === 'picked') return null
  return <Problem>{t(unsettled === 'typed' ? 'destination.pickOrClear' : 'destination.clearToGoOn')}</Problem>
}
