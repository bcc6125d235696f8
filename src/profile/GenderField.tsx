import { useTranslation } from '../i18n/i18n'
import type { Gender } from '../services/records/profile'
import { ChipField } from './ChipField'

const GENDERS = ['male', 'female'] as const satisfies Gender[]

export interface GenderFieldProps {
  value: Gender | null
  onChange(value: Gender): void
  /** Shows the choice alone: the server keeps the first one for good. */
  locked?: boolean
}

export function GenderField({ value, onChange, locked = false }: GenderFieldProps) {
  const { t } = useTranslation()
  const choices = locked ? GENDERS.filter(gender => gender === value) : GENDERS
  return (
    <ChipField
      label={t('gender.label')}
      hint={t('gender.privateHint')}
      options={choices.map(gender => ({ value: gender, label: t(`gender.${gender}`) }))}
      value={value}
      onPress={gender => {
        if (!locked) onChange(gender)
      }}
    />
  )
}
