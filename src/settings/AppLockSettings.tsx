import { useCallback, useState } from 'react'
import { StyleSheet } from 'react-native'
import {
  type AppLockPrefs,
  authenticateOwner,
  checkLockAvailability,
  LOCK_AFTER_OPTIONS,
  type LockAfter,
  type LockAvailability,
  lockAfterKey,
  saveAppLockPrefs,
  useAppLock,
} from '../account/appLock'
import { type BareKey, useTranslation } from '../i18n/i18n'
import { Card } from '../ui/Card'
import { IconText } from '../ui/IconText'
import { showError } from '../ui/popups'
import { RadioGroup } from '../ui/RadioGroup'
import { Screen } from '../ui/Screen'
import { SwitchRow } from '../ui/SwitchRow'
import { Text } from '../ui/Text'
import { type Palette, useThemedStyles } from '../ui/theme'
import { useFresh } from '../ui/useFresh'
import { useGuarded } from '../ui/useGuarded'
import { useRuns } from '../ui/useRuns'

/** Null until the phone has answered. Asked again on each return, since the notice sends to the phone's settings. */
function useLockAvailability() {
  const [availability, setAvailability] = useState<LockAvailability | null>(null)
  const begin = useRuns()
  const check = useCallback(async () => {
    const isNewest = begin()
    const answer = await checkLockAvailability()
    if (isNewest()) setAvailability(answer)
  }, [begin])
  useFresh(useCallback(() => void check(), [check]))
  return { availability, check }
}

export function AppLockSettings() {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const { enabled, lockAfterSeconds } = useAppLock().prefs
  const { availability, check } = useLockAvailability()

  const isOwner = async (prompt: BareKey) => {
    const answer = await authenticateOwner({ prompt: t(prompt), cancel: t('appLock.cancel') })
    if (answer === 'failed') showError(t('appLock.failed'))
    if (answer === 'unavailable') await check()
    return answer === 'success'
  }
  /** `prompt` is null for what makes the lock no weaker. */
  const change = useGuarded(async (prompt: BareKey | null, part: Partial<AppLockPrefs>) => {
    if (prompt && !(await isOwner(prompt))) return
    await saveAppLockPrefs(part).catch(() => showError(t('errors.generic')))
  })

  const notice =
    availability === null || availability === 'ok'
      ? undefined
      : t(availability === 'not_secured' ? 'appLock.unavailableDevice' : 'appLock.unavailableModule')
  return (
    <Screen scroll subtitle={t('appLock.subtitle')}>
      <Card rows>
        <SwitchRow
          icon="finger-print-outline"
          label={t('appLock.switch')}
          hint={t('appLock.switchHint')}
          note={notice}
          value={enabled}
          disabled={availability !== 'ok' || change.busy}
          onChange={on =>
            void change.run(on ? 'appLock.promptEnable' : 'appLock.promptDisable', { enabled: on })
          }
        />
      </Card>
      <Card>
        <IconText
          role="heading"
          icon="timer-outline"
          style={styles.heading}
          containerStyle={!enabled && styles.dimmed}
        >
          {t('appLock.lockAfter')}
        </IconText>
        <RadioGroup
          label={t('appLock.lockAfter')}
          options={LOCK_AFTER_OPTIONS.map(seconds => ({
            value: String(seconds),
            label: t(`appLock.after.${lockAfterKey(seconds)}`),
          }))}
          value={String(lockAfterSeconds)}
          disabled={!enabled || change.busy}
          onChange={value => {
            const seconds = Number(value) as LockAfter
            const isWeaker = seconds > lockAfterSeconds
            void change.run(isWeaker ? 'appLock.promptChange' : null, { lockAfterSeconds: seconds })
          }}
        />
        <Text style={styles.hint}>{t('appLock.lockAfterHint')}</Text>
      </Card>
      <Card>
        <IconText icon="shield-checkmark-outline" style={styles.hint}>
          {t('appLock.explain')}
        </IconText>
      </Card>
    </Screen>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    dimmed: { opacity: 0.6 },
    heading: { color: palette.text, fontSize: 17, fontWeight: '600' },
    hint: { color: palette.muted, fontSize: 14 },
  })
