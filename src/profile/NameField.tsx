import { useTranslation } from '../i18n/i18n'
import { TextField } from '../ui/TextField'
import { filterText, TEXT_LIMITS } from './interests/tags'

const LABELS = {
  first_name: 'onboarding.profile.displayName',
  last_name: 'onboarding.profile.lastName',
} as const

export interface NameFieldProps {
  name: keyof typeof LABELS
  value: string
  onChange(value: string): void
}

export function NameField({ name, value, onChange }: NameFieldProps) {
  const { t } = useTranslation()
  const max = TEXT_LIMITS[name]
  return (
    <TextField
      label={t(LABELS[name])}
      value={value}
      onChangeText={text => onChange(filterText(text, max))}
      maxLength={max}
      autoCorrect={false}
    />
  )
}
