import { useTranslation } from '../../i18n/i18n'
import { TravelModePicker } from '../../location/travel/TravelModePicker'
import { LocationPicker } from '../places/LocationPicker'
import type { PlaceChoice } from '../places/usePlaceChoice'
import type { FormStore } from './createForm'
import { FormPart, Hint } from './formTexts'

export interface PlaceSectionProps {
  form: FormStore
  choice: PlaceChoice
}

export function PlaceSection({ form, choice }: PlaceSectionProps) {
  const { t } = useTranslation()
  const travelMode = form.use(({ travelMode }) => travelMode)
  const isForFriends = form.use(({ visibility }) => visibility === 'friends')
  return (
    <>
      <FormPart>
        <LocationPicker choice={choice} />
        {choice.value || choice.unsettled ? null : (
          <Hint>{t(isForFriends ? 'destination.defaultHintPrivate' : 'destination.defaultHint')}</Hint>
        )}
      </FormPart>
      <FormPart>
        <TravelModePicker
          label={t('travel.createLabel')}
          value={travelMode}
          onChange={travelMode => form.change({ travelMode })}
        />
        <Hint>{t('travel.createHint')}</Hint>
      </FormPart>
    </>
  )
}
