import { useTranslation } from '../../i18n/i18n'
import { Chip } from '../../ui/Chip'
import { SETTING_FILTERS, type SettingFilter } from '../kinds/ideas'
import { ChipRow } from './ChipRow'

export interface SettingChipsProps {
  value: SettingFilter | null
  onChange(setting: SettingFilter | null): void
}

/** Pressing the chosen one takes the choice back. */
export function SettingChips({ value, onChange }: SettingChipsProps) {
  const { t } = useTranslation()
  return (
    <ChipRow label={t('ideas.settingLabel')}>
      {SETTING_FILTERS.map(({ key, icon }) => (
        <Chip
          key={key}
          icon={icon}
          label={t(`ideas.setting_${key}`)}
          selected={key === value}
          onPress={() => onChange(key === value ? null : key)}
        />
      ))}
    </ChipRow>
  )
}
