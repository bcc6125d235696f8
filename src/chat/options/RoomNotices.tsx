import { Pressable, StyleSheet, View } from 'react-native'
import { textIfKnown, useTranslation } from '../../i18n/i18n'
import { tapFeedback } from '../../ui/feedback'
import { IconText } from '../../ui/IconText'
import { TextButton } from '../../ui/TextButton'
import { type Palette, spacing, useThemedStyles } from '../../ui/theme'
import { isDisappearing } from '../session/expiry'
import { useChat } from '../session/useChat'
import { chatClosingIn } from './closing'
import type { RoomOptions } from './useRoomOptions'

/** Above the messages: when the room closes, and how long messages stay. */
export function RoomNotices({ options }: { options: RoomOptions }) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const { room, closed, now } = useChat()
  if (!room || closed) return null
  const minutes = chatClosingIn(room, now)
  const retention = room.message_retention
  return (
    <>
      {minutes === null ? null : (
        <View style={styles.closing}>
          <IconText icon="hourglass-outline" style={styles.text} containerStyle={styles.fill}>
            {minutes >= 60
              ? t('chat.closingHours', { count: Math.floor(minutes / 60) })
              : t('chat.closingMinutes', { count: minutes })}
          </IconText>
          <TextButton label={t('chat.closingAddFriends')} onPress={options.openMembers} />
        </View>
      )}
      {isDisappearing(retention) ? (
        <Pressable
          role="button"
          onPress={() => {
            tapFeedback()
            options.openRetention()
          }}
          style={({ pressed }) => [styles.retention, pressed && styles.pressed]}
        >
          <IconText icon="timer-outline" style={styles.note}>
            {t('retention.indicator', {
              // a newer server has more
              label: textIfKnown(`retention.options.${retention}`) ?? retention.replace('_', ' '),
            })}
          </IconText>
        </Pressable>
      ) : null}
    </>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    closing: {
      alignItems: 'center',
      backgroundColor: palette.surface,
      borderBottomWidth: 1,
      borderColor: palette.border,
      flexDirection: 'row',
      flexWrap: 'wrap',
      gap: spacing.sm,
      paddingHorizontal: spacing.md,
      paddingVertical: spacing.xs,
    },
    fill: { flexBasis: 200, flexGrow: 1, flexShrink: 1 },
    note: { color: palette.muted, fontSize: 13 },
    pressed: { opacity: 0.6 },
    retention: {
      alignItems: 'center',
      justifyContent: 'center',
      minHeight: 44,
      paddingHorizontal: spacing.md,
    },
    text: { color: palette.text, fontSize: 14 },
  })
