import type { ColorValue } from 'react-native'
import { Pressable, StyleSheet, useWindowDimensions, View } from 'react-native'
import { useTranslation } from '../../i18n/i18n'
import type { Person } from '../../services/records/common'
import { ActivityIcon } from '../../ui/ActivityIcon'
import { Avatar } from '../../ui/Avatar'
import { AvatarStack } from '../../ui/AvatarStack'
import { tapFeedback } from '../../ui/feedback'
import { lineWidth } from '../../ui/lineWidth'
import { Text } from '../../ui/Text'
import { type Palette, spacing, useThemedStyles } from '../../ui/theme'
import { useRoomTitles } from '../useRoomTitles'
import { type HeaderFacts, titleWidth } from './headerFacts'

/** The header doesn't grow with its texts: these are the largest that fit, alone and on two lines. */
const ALONE = 24
const FIRST = 18
const SECOND = 14
/** With less, the icon makes room for the name, and the name for the question whether to leave. */
const WHOLE_WIDTH = 160
const FACE_WIDTH = 32
/** Each with its distance to the name. */
const ICON_ROOM = 28 + spacing.sm
const FACE_ROOM = FACE_WIDTH + spacing.sm
const FACES_ROOM = 100 + spacing.sm

export interface ChatTitleProps {
  facts: HeaderFacts
  tint?: ColorValue
  onMembers(): void
  onEnlarge(person: Person): void
}

export function ChatTitle({ facts, tint, onMembers, onEnlarge }: ChatTitleProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const { width, fontScale } = useWindowDimensions()
  const { roomId, title, people, activityType, isLoaded, isGroup, isDirect, leaving } = facts
  const [first] = people
  const hasMembers = isLoaded && !isDirect
  const activity = isGroup && isLoaded && activityType ? { intentId: roomId, activityType } : null
  const titleOf = useRoomTitles(activity ? [activity] : [])
  const maxWidth = titleWidth(facts, width)
  const isWhole = maxWidth >= WHOLE_WIDTH
  if (leaving && maxWidth < FACE_WIDTH) return null
  const line = (style: { fontSize: number }, largest: number) => [
    style,
    { fontSize: Math.min(style.fontSize, largest / fontScale) },
    tint !== undefined && { color: tint },
  ]

  const hasName = isWhole || !leaving
  const name = activity ? titleOf(activity) : title
  const nameWidth = lineWidth(name, Math.min(styles.first.fontSize * fontScale, activity ? FIRST : ALONE))
  const isCrowd = isGroup && people.length > 1
  const icon = isWhole && hasMembers ? activityType : null
  const fits = (beside: number) => nameWidth + beside <= maxWidth
  // the name leads to the same people as their faces, so these go first
  const showsFaces = !isCrowd || !hasName || fits(FACES_ROOM + (icon ? ICON_ROOM : 0))
  const faceRoom = isCrowd ? (showsFaces ? FACES_ROOM : 0) : FACE_ROOM
  return (
    <View style={[styles.title, { maxWidth }]}>
      {icon && fits(ICON_ROOM + faceRoom) ? <ActivityIcon activityType={icon} size={28} /> : null}
      {isCrowd && showsFaces ? (
        <Pressable
          role="button"
          aria-label={title}
          accessibilityHint={t('group.tapForMembers')}
          disabled={!isLoaded}
          hitSlop={8}
          onPress={() => {
            tapFeedback()
            onMembers()
          }}
        >
          <AvatarStack people={people} size={28} max={3} />
        </Pressable>
      ) : null}
      {isCrowd ? null : (
        <Pressable
          role="button"
          aria-label={t('chatMenu.enlarge')}
          disabled={!first}
          hitSlop={8}
          onPress={() => {
            tapFeedback()
            if (first) onEnlarge(first)
          }}
        >
          <Avatar uri={first?.avatar_url} name={first?.display_name || title} size={32} />
        </Pressable>
      )}
      {hasName ? (
        <Pressable
          accessible={hasMembers} // else a phone would call the title disabled, and no heading
          focusable={hasMembers}
          role={hasMembers ? 'button' : undefined}
          accessibilityHint={hasMembers ? t('group.tapForMembers') : undefined}
          disabled={!hasMembers}
          onPress={() => {
            tapFeedback()
            onMembers()
          }}
          style={styles.texts}
        >
          <Text
            role="heading"
            aria-level="1"
            numberOfLines={1}
            style={line(styles.first, activity ? FIRST : ALONE)}
          >
            {name}
          </Text>
          {activity ? (
            <Text numberOfLines={1} style={line(styles.second, SECOND)}>
              {title}
            </Text>
          ) : null}
        </Pressable>
      ) : null}
    </View>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    first: { color: palette.text, fontSize: 17, fontWeight: '600' },
    second: { color: palette.text, fontSize: 12 },
    texts: { flexShrink: 1, justifyContent: 'center', minHeight: 44 },
    title: { alignItems: 'center', flexDirection: 'row', flexShrink: 1, gap: spacing.sm },
  })
