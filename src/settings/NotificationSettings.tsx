import { StyleSheet, View } from 'react-native'
import { t as translate, useTranslation } from '../i18n/i18n'
import { notificationsApi } from '../services/api'
import type { NotificationPrefs } from '../services/records/app'
import { hearFocusMode, useFocusModeValue } from '../shell/notifications/focusMode'
import { syncPushToken } from '../shell/notifications/pushToken'
import { ArrowSelector } from '../ui/ArrowSelector'
import { useAccessibility } from '../ui/accessibility'
import { Card } from '../ui/Card'
import { IconText } from '../ui/IconText'
import { NotLoaded } from '../ui/NotLoaded'
import { Screen } from '../ui/Screen'
import { SwitchRow } from '../ui/SwitchRow'
import { Text } from '../ui/Text'
import { type Palette, spacing, useThemedStyles } from '../ui/theme'
import {
  formatHour,
  HOUR_WINDOWS,
  NOTIFICATION_SWITCHES,
  type NotificationSwitch,
  SWITCH_COPY,
  stepWindowHour,
  type WindowId,
} from './notificationPrefs'
import { useServerPrefs } from './useServerPrefs'

/** Steps come in quick runs. */
const HOUR_SAVE_DELAY_MS = 700

/** What an hour takes, and its two arrows. With less than that the second hour stands below the first. */
const HOUR_ROOM = 130
const ARROWS_ROOM = 110

async function heard(call: () => Promise<NotificationPrefs>): Promise<NotificationPrefs> {
  const hear = hearFocusMode()
  const reply = await call()
  hear(reply)
  return reply
}

const calls = {
  get: () => heard(notificationsApi.get),
  update: (changes: Partial<NotificationPrefs>) => heard(() => notificationsApi.update(changes)),
}

export function NotificationSettings() {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const { prefs, change, error, load } = useServerPrefs(calls)
  const isFocused = useFocusModeValue() === true

  const turn = (key: NotificationSwitch, on: boolean) => {
    if (on && key !== 'weekly_prompt') void syncPushToken(translate) // the others come as pushes
    change(key, { [key]: on })
  }
  return (
    <Screen scroll subtitle={t('notificationSettings.subtitle')}>
      {prefs ? (
        <>
          {isFocused ? (
            <Card aria-live="polite">
              <IconText icon="moon-outline" style={styles.text}>
                {t('notificationSettings.focusModeOn')}
              </IconText>
            </Card>
          ) : null}
          <Card rows>
            {NOTIFICATION_SWITCHES.map(key => (
              <SwitchRow
                key={key}
                label={t(`notificationSettings.${SWITCH_COPY[key]}.label`)}
                hint={t(`notificationSettings.${SWITCH_COPY[key]}.hint`)}
                value={prefs[key] ?? false}
                onChange={on => turn(key, on)}
              />
            ))}
          </Card>
          <Text role="heading" style={styles.heading}>
            {t('notificationSettings.hours.title')}
          </Text>
          <HourWindow id="active" prefs={prefs} change={change} />
          <HourWindow id="focus" prefs={prefs} change={change} />
        </>
      ) : (
        <NotLoaded error={error} load={load} />
      )}
    </Screen>
  )
}

interface HourWindowProps {
  id: WindowId
  prefs: NotificationPrefs
  change(lane: string, part: Partial<NotificationPrefs>, delayMs?: number): void
}

function HourWindow({ id, prefs, change }: HourWindowProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const { textScale, showNavArrows } = useAccessibility().effective
  const room = HOUR_ROOM * textScale + (showNavArrows ? ARROWS_ROOM : 0)
  const { enabled, start, end, copy } = HOUR_WINDOWS[id]
  const isOn = prefs[enabled] ?? false

  const hour = (edge: 'start' | 'end') => {
    const name = t(edge === 'start' ? 'notificationSettings.hours.from' : 'notificationSettings.hours.until')
    const value = formatHour(prefs[HOUR_WINDOWS[id][edge]])
    const step = (delta: 1 | -1) => () => {
      const both = { [start]: prefs[start], [end]: prefs[end], ...stepWindowHour(prefs, id, edge, delta) }
      change(id, both, HOUR_SAVE_DELAY_MS)
    }
    return (
      <View style={[styles.hour, { flexBasis: room }]}>
        <ArrowSelector
          label={value}
          sub={name}
          icon="clock-outline"
          accessibilityLabel={t('notificationSettings.hours.selectorA11y', { name, value })}
          back={{ label: t('notificationSettings.hours.earlier'), onPress: step(-1) }}
          forward={{ label: t('notificationSettings.hours.later'), onPress: step(1) }}
        />
      </View>
    )
  }
  return (
    <Card>
      <SwitchRow
        label={t(`notificationSettings.${copy}.label`)}
        hint={t(`notificationSettings.${copy}.hint`)}
        value={isOn}
        onChange={on => change(enabled, { [enabled]: on })}
      />
      {isOn ? (
        <View style={styles.hours}>
          {hour('start')}
          {hour('end')}
        </View>
      ) : null}
      <Text style={styles.summary}>
        {isOn
          ? t(`notificationSettings.${copy}.summaryOn`, {
              from: formatHour(prefs[start]),
              to: formatHour(prefs[end]),
            })
          : t(`notificationSettings.${copy}.summaryOff`)}
      </Text>
    </Card>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    heading: { color: palette.text, fontSize: 18, fontWeight: '700' },
    hour: { flexGrow: 1, flexShrink: 1 },
    hours: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.sm },
    summary: { color: palette.muted, fontSize: 14 },
    text: { color: palette.text, fontSize: 15 },
  })
