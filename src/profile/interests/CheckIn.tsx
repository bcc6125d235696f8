import { useTranslation } from '../../i18n/i18n'
import { Button } from '../../ui/Button'
import { ErrorPopup } from '../../ui/ErrorBanner'
import { Screen } from '../../ui/Screen'
import { TextButton } from '../../ui/TextButton'
import { useGoBack } from '../../ui/useGoBack'
import { useGuarded } from '../../ui/useGuarded'
import { LoadedTagsField } from './LoadedTagsField'
import { useActivityTags } from './useActivityTags'

/** Once a week the user confirms or changes what they like to do. */
export function CheckIn() {
  const { t } = useTranslation()
  const list = useActivityTags()
  const goBack = useGoBack()
  const confirm = useGuarded(async () => {
    if (await list.save()) goBack() // also when nothing has changed: the server waits for the answer
  })

  const action = list.changed ? 'interests.checkIn.save' : 'interests.checkIn.unchanged'
  return (
    <Screen scroll title={t('interests.checkIn.title')} subtitle={t('interests.checkIn.subtitle')}>
      <LoadedTagsField list={list} />
      <ErrorPopup message={list.error} />
      <Button
        label={t(list.busy ? 'common.loading' : action)}
        disabled={list.busy || !list.ready}
        onPress={confirm.run}
      />
      <TextButton label={t('interests.checkIn.later')} disabled={list.busy} onPress={goBack} />
    </Screen>
  )
}
