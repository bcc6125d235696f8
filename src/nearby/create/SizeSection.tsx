import { memo } from 'react'
import { useTranslation } from '../../i18n/i18n'
import { ArrowSelector } from '../../ui/ArrowSelector'
import { GROUP_SIZE_STEPS, stepOption } from '../kinds/groupSize'
import type { FormStore } from './createForm'
import { choosesAge } from './formRules'
import { FormLabel, FormPart, Hint } from './formTexts'

export const SizeSection = memo(function SizeSection({ form }: { form: FormStore }) {
  const { t } = useTranslation()
  const size = form.use(({ groupSize }) => groupSize)
  const anyAdult = form.use(({ anyAdult }) => anyAdult)
  const withAge = form.use(choosesAge)
  const step = (delta: number, label: string) => {
    const next = stepOption(GROUP_SIZE_STEPS, size, delta)
    return next ? { label, onPress: () => form.change({ groupSize: next }) } : undefined
  }
  const setAge = (anyAdult: boolean, label: string) => ({ label, onPress: () => form.change({ anyAdult }) })
  return (
    <>
      <FormPart>
        <FormLabel>{t('create.groupSize')}</FormLabel>
        <ArrowSelector
          accessibilityLabel={t('create.groupSize')}
          label={size === 2 ? t('create.groupSize_2') : t('create.groupSize_n', { count: size })}
          back={step(-1, t('create.sizeFewer'))}
          forward={step(1, t('create.sizeMore'))}
        />
      </FormPart>
      {withAge ? (
        <FormPart>
          <FormLabel>{t('create.ageRangeLabel')}</FormLabel>
          <ArrowSelector
            accessibilityLabel={t('create.ageRangeLabel')}
            label={t(anyAdult ? 'create.anyAdult' : 'create.ageNear')}
            icon={anyAdult ? 'account-multiple' : 'account-switch'}
            back={anyAdult ? setAge(false, t('create.prevOption')) : undefined}
            forward={anyAdult ? undefined : setAge(true, t('create.nextOption'))}
          />
          <Hint>{t('create.anyAdultHint')}</Hint>
        </FormPart>
      ) : null}
    </>
  )
})
