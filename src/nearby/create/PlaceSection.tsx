import { memo } from 'react'
import { useTranslation } from '../../i18n/i18n'
import { TravelModePicker } from '../../location/travel/TravelModePicker'
import { LocationPicker } from '../places/LocationPicker'
import type { FormStore } from './createForm'
import { FormPart, Hint } from './formTexts'

export const PlaceSection = memo(function PlaceSection({
  form,
  disabled,
}: {
  form: FormStore
  disabled: boolean
}) {
  const { t } = useTranslation()
  const destination = form.use(({ destination }) => destination)
  const travelMode = form.use(({ travelMode }) => travelMode)
  const published = form.use(({ published }) => published)
  const isForFriends = form.use(({ visibility }) => visibility === 'friends')
  return (
    <>
      <FormPart>
        <LocationPicker
          key={published} // without what was typed for the last one
          value={destination}
          disabled={disabled}
          onChange={(destination, destinationZone) => form.change({ destination, destinationZone })}
          onPending={isPlacePending => form.change({ isPlacePending })}
        />
        {destination ? null : (
          <Hint>{t(isForFriends ? 'destination.defaultHintPrivate' : 'destination.defaultHint')}</Hint>
        )}
      </FormPart>
      <FormPart>
        <TravelModePicker
          label={t('travel.createLabel')}
          value={travelMode}
          disabled={disabled}
          onChange={travelMode => form.change({ travelMode })}
        />
        <Hint>{t('travel.createHint')}</Hint>
      </FormPart>
    </>
  )
})
