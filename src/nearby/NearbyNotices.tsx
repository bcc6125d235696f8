import { Pressable, StyleSheet, View } from 'react-native'
import { clearDeletionNotice, useDeletionNotice } from '../account/deletion'
import { openLiveMap } from '../activities/live/openLiveMap'
import { timeText } from '../i18n/dates'
import { useTranslation } from '../i18n/i18n'
import { isRemembered, type LocationResult } from '../location/position'
import { openAppSettings } from '../platform/links'
import type { Id } from '../services/records/common'
import { useRealtime } from '../shell/realtime/realtime'
import { useLargeTargets } from '../ui/accessibility'
import { Card } from '../ui/Card'
import { pressFeedback } from '../ui/feedback'
import { IconText } from '../ui/IconText'
import { IpAttribution } from '../ui/IpAttribution'
import { RemoveButton } from '../ui/RemoveButton'
import { Text } from '../ui/Text'
import { type Palette, spacing, useThemedStyles } from '../ui/theme'

function Notice({ message, onClose }: { message: string; onClose(): void }) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  return (
    <Card role="alert" aria-live="polite" style={styles.notice}>
      <Text style={styles.message}>{message}</Text>
      <RemoveButton size={20} label={t('autoCancel.dismiss')} onPress={onClose} />
    </Card>
  )
}

/** The user's own activity is gone, since they have joined another. */
export function AutoCancelNotice() {
  const { t } = useTranslation()
  const { autoCancelled, clearAutoCancelled } = useRealtime()
  return autoCancelled ? <Notice message={t('autoCancel.message')} onClose={clearAutoCancelled} /> : null
}

export function WelcomeBackNotice() {
  const { t } = useTranslation()
  const { cancelled } = useDeletionNotice()
  return cancelled ? <Notice message={t('account.delete.welcomeBack')} onClose={clearDeletionNotice} /> : null
}

/** The way to the map of the meetup that the user is in. */
export function InMeetupNotice({ activityId }: { activityId: Id }) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  return (
    <Pressable
      role="button"
      onPress={() => {
        pressFeedback()
        openLiveMap(activityId)
      }}
      style={({ pressed }) => pressed && styles.pressed}
    >
      <Card>
        <Text style={styles.message}>{t('liveMap.inMeetup')}</Text>
        <Text style={styles.link}>{t('liveMap.toActivities')}</Text>
      </Card>
    </Pressable>
  )
}

/** Where the list is searched, when it isn't where the phone is. It is quiet: the list is what one has come for. */
export function LocationNotice({ source, label, at }: LocationResult) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const large = useLargeTargets()
  const message = () => {
    if (source === 'fallback') return t('nearby.locationFallback')
    if (source === 'ip') return t('nearby.locationIp', { city: label || '?' })
    if (!isRemembered(source)) return null
    return at ? t('nearby.locationRemembered', { time: timeText(at) }) : t('nearby.locationRememberedNoTime')
  }
  const told = message()
  if (!told) return null
  return (
    <View role="alert">
      <IconText icon="information-circle-outline" style={styles.where}>
        {told}
      </IconText>
      <View style={styles.whereLinks}>
        {source === 'fallback' ? null : (
          <Pressable
            role="button"
            hitSlop={spacing.sm}
            onPress={() => void openAppSettings().catch(() => undefined)}
            style={[styles.turnOn, large && styles.large]}
          >
            <Text style={styles.turnOnText}>{t('nearby.turnOnLocation')}</Text>
          </Pressable>
        )}
        {source === 'ip' ? <IpAttribution /> : null}
      </View>
    </View>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    large: { justifyContent: 'center', minHeight: 44 },
    link: { color: palette.primary, fontSize: 15, fontWeight: '600' },
    message: { color: palette.text, flexShrink: 1, fontSize: 15 },
    notice: { alignItems: 'center', flexDirection: 'row', gap: spacing.md, justifyContent: 'space-between' },
    pressed: { opacity: 0.6 },
    turnOn: { marginTop: spacing.sm },
    turnOnText: { color: palette.primary, fontSize: 13, fontWeight: '600' },
    where: { color: palette.muted, fontSize: 13 },
    whereLinks: { columnGap: spacing.md, flexDirection: 'row', flexWrap: 'wrap' },
  })
