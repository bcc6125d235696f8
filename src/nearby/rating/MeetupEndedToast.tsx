import { useCallback } from 'react'
import { StyleSheet, View } from 'react-native'
import { useRequiredSession } from '../../account/session'
import { useTranslation } from '../../i18n/i18n'
import { ENDED_TOAST_MS, endedToastKind } from '../../shell/realtime/meetupEnded'
import { useRealtime } from '../../shell/realtime/realtime'
import { messageDuration, useAccessibility } from '../../ui/accessibility'
import { Text } from '../../ui/Text'
import { spacing, useThemedStyles } from '../../ui/theme'
import { useIsReadable } from '../../ui/useIsReadable'
import { useOnFocus } from '../../ui/useOnFocus'

/** How the user's last meetup has just ended. */
export function MeetupEndedToast() {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const { userId } = useRequiredSession()
  const { screenReader } = useAccessibility().effective
  const { endedMeetup, clearEndedMeetup } = useRealtime()
  const endedId = endedMeetup?.intent_id
  const isReadable = useIsReadable()

  // not before the user sees it: below another screen nobody reads
  useOnFocus(
    useCallback(() => {
      if (!endedId || !isReadable) return
      const timer = setTimeout(clearEndedMeetup, messageDuration(ENDED_TOAST_MS, screenReader))
      return () => clearTimeout(timer)
    }, [endedId, isReadable, screenReader, clearEndedMeetup]),
  )
  if (!endedMeetup) return null
  return (
    <View style={styles.layer}>
      <View role="alert" aria-live="polite" style={styles.toast}>
        <Text style={styles.text}>{t(`meetupEnded.toast_${endedToastKind(endedMeetup, userId)}`)}</Text>
      </View>
    </View>
  )
}

const makeStyles = () =>
  StyleSheet.create({
    layer: {
      alignItems: 'center',
      insetInline: spacing.md,
      pointerEvents: 'none',
      position: 'absolute',
      top: spacing.md,
      zIndex: 900,
    },
    text: { color: '#FFFFFF', fontSize: 15, fontWeight: '600', textAlign: 'center' },
    toast: {
      backgroundColor: '#12141E', // in every theme: it lies on whatever is there
      borderColor: 'rgba(255,255,255,0.2)',
      borderRadius: 22,
      borderWidth: 1,
      paddingHorizontal: spacing.lg,
      paddingVertical: spacing.sm + 4,
    },
  })
