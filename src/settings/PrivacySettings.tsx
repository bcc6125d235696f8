import { useTranslation } from '../i18n/i18n'
import { privacyApi } from '../services/api'
import type { PrivacyPrefs } from '../services/records/app'
import { Card } from '../ui/Card'
import type { IconName } from '../ui/Glyph'
import { NotLoaded } from '../ui/NotLoaded'
import { Screen } from '../ui/Screen'
import { SwitchRow } from '../ui/SwitchRow'
import { useServerPrefs } from './useServerPrefs'

/** `unset`: what holds while the server has no record of it. */
const PRIVACY_SWITCHES: { key: keyof PrivacyPrefs; unset: boolean; icon: IconName }[] = [
  { key: 'suggest_me', unset: true, icon: 'people-outline' },
  { key: 'show_presence', unset: true, icon: 'time-outline' },
  { key: 'read_receipts', unset: true, icon: 'checkmark-done-outline' },
  { key: 'share_birthday', unset: false, icon: 'gift-outline' },
]

export function PrivacySettings() {
  const { t } = useTranslation()
  const { prefs, change, error, load } = useServerPrefs(privacyApi)
  return (
    <Screen scroll subtitle={t('privacySettings.subtitle')}>
      {prefs ? (
        <Card rows>
          {PRIVACY_SWITCHES.map(({ key, unset, icon }) => (
            <SwitchRow
              key={key}
              icon={icon}
              label={t(`privacySettings.${key}.label`)}
              hint={t(`privacySettings.${key}.hint`)}
              value={prefs[key] ?? unset}
              onChange={on => change(key, { [key]: on })}
            />
          ))}
        </Card>
      ) : (
        <NotLoaded error={error} load={load} />
      )}
    </Screen>
  )
}
