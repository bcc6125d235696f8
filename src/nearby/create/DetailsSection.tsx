import { type ComponentRef, memo, type Ref } from 'react'
import type { TextInput } from 'react-native'
import { useTranslation } from '../../i18n/i18n'
import { containsSecret } from '../../services/redact'
import { DlpWarning } from '../../ui/DlpWarning'
import { TextField } from '../../ui/TextField'
import { DETAILS_MAX, type FormStore } from './createForm'
import { FormPart } from './formTexts'

export interface DetailsSectionProps {
  form: FormStore
  field: Ref<ComponentRef<typeof TextInput>>
}

export const DetailsSection = memo(function DetailsSection({ form, field }: DetailsSectionProps) {
  const { t } = useTranslation()
  const details = form.use(({ details }) => details)
  return (
    <FormPart>
      <TextField
        ref={field}
        label={t('create.description')}
        multiline
        maxLength={DETAILS_MAX}
        value={details}
        onChangeText={text => form.change({ details: text })}
      />
      <DlpWarning visible={containsSecret(details)} />
    </FormPart>
  )
})
