import { useTranslation } from '../i18n/i18n'
import type { MaritalStatus } from '../services/records/profile'
import { ChipField } from './ChipField'
import { MARITAL_STATUSES } from './family'

export interface FamilyStatusFieldProps {
  value: MaritalStatus | null
  onChange(value: MaritalStatus | null): void
}

/** A second press on the chosen status takes it back. */
export function FamilyStatusField({ value, onChange }: FamilyStatusFieldProps) {
  const { t } = useTranslation()
  return (
    <ChipField
      label={t('family.label')}
      hint={t('family.hint')}
      options={MARITAL_STATUSES.map(status => ({ value: status, label: t(`family.status.${status}`) }))}
      value={value}
      onPress={status => onChange(status === value ? null : status)}
    />
  )
}
