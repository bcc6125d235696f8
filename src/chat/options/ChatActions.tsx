import type { ColorValue } from 'react-native'
import { Pressable, StyleSheet, useWindowDimensions, View } from 'react-native'
import { useTranslation } from '../../i18n/i18n'
import { tapFeedback } from '../../ui/feedback'
import { Glyph, type IconName } from '../../ui/Glyph'
import { Text } from '../../ui/Text'
import { type Palette, spacing, useThemedStyles } from '../../ui/theme'
import { ACTION_WIDTH, type HeaderFacts, questionWidth } from './headerFacts'
import type { RoomWindow } from './useRoomOptions'

/** The header doesn't grow with its texts: the question has to fit on three lines. */
const LARGEST = 13

export interface ChatActionsProps {
  facts: HeaderFacts
  tint?: ColorValue
  onOpen(window: RoomWindow): void
  onRetention(): void
  onLeave(): void
}

export function ChatActions({ facts, tint, onOpen, onRetention, onLeave }: ChatActionsProps) {
  const { t } = useTranslation()
  const { width } = useWindowDimensions()
  const { isGroup, isDirect, isActivity, isMuted, mayLeave, leaving } = facts
  return (
    <View style={row.actions}>
      <Action
        icon={isMuted ? 'notifications-off-outline' : 'notifications-outline'}
        label={t(isMuted ? 'chatMute.mutedA11y' : 'chatMute.openA11y')}
        tint={tint}
        onPress={() => onOpen('mute')}
      />
      {isActivity ? (
        <Action icon="timer-outline" label={t('retention.openA11y')} tint={tint} onPress={onRetention} />
      ) : null}
      <Action
        icon="trash-outline"
        label={t('chatDelete.title')}
        tint={tint}
        onPress={() => onOpen('delete')}
      />
      {isDirect ? (
        <Action
          icon="ellipsis-vertical"
          label={t('chatMenu.open')}
          tint={tint}
          onPress={() => onOpen('menu')}
        />
      ) : null}
      {leaving ? (
        <Leave
          maxWidth={questionWidth(facts, width)}
          label={t(isGroup ? 'group.leaveConfirm' : 'group.leaveConfirmOneOnOne')}
          disabled={leaving === 'running'}
          onPress={onLeave}
        />
      ) : mayLeave ? (
        <Leave label={t('group.leave')} onPress={onLeave} />
      ) : null}
    </View>
  )
}

interface ActionProps {
  icon: IconName
  label: string
  tint?: ColorValue
  onPress(): void
}

function Action({ icon, label, tint, onPress }: ActionProps) {
  return (
    <Pressable
      role="button"
      aria-label={label}
      onPress={() => {
        tapFeedback()
        onPress()
      }}
      style={({ pressed }) => [row.action, pressed && row.pressed]}
    >
      <Glyph name={icon} size={22} color={tint === undefined ? undefined : String(tint)} />
    </Pressable>
  )
}

interface LeaveProps {
  label: string
  /** For the question, which is longer. */
  maxWidth?: number
  disabled?: boolean
  onPress(): void
}

function Leave({ label, maxWidth, disabled = false, onPress }: LeaveProps) {
  const styles = useThemedStyles(makeStyles)
  const { fontScale } = useWindowDimensions()
  const fontSize = Math.min(styles.leave.fontSize, LARGEST / fontScale)
  return (
    <Pressable
      role="button"
      disabled={disabled}
      aria-busy={disabled}
      onPress={() => {
        tapFeedback()
        onPress()
      }}
      style={({ pressed }) => [row.leave, { maxWidth }, (pressed || disabled) && row.pressed]}
    >
      <Text
        aria-live={maxWidth ? 'polite' : undefined}
        numberOfLines={3}
        style={[styles.leave, { fontSize }]}
      >
        {label}
      </Text>
    </Pressable>
  )
}

const row = StyleSheet.create({
  action: { alignItems: 'center', height: 44, justifyContent: 'center', width: ACTION_WIDTH },
  actions: { alignItems: 'center', flexDirection: 'row', marginEnd: spacing.xs },
  leave: { justifyContent: 'center', minHeight: 44, paddingHorizontal: spacing.sm },
  pressed: { opacity: 0.6 },
})

const makeStyles = (palette: Palette) =>
  StyleSheet.create({ leave: { color: palette.danger, fontSize: 13, fontWeight: '600' } })
