import { ActivityIndicator, Pressable, StyleSheet, View } from 'react-native'
import { useTranslation } from '../../i18n/i18n'
import { RemoteImage } from '../../platform/remote'
import type { MessageMedia } from '../../services/records/chat'
import type { Id, Iso } from '../../services/records/common'
import { type Palette, spacing, usePalette, useThemedStyles } from '../../ui/theme'
import { LengthBadge } from './LengthBadge'
import { MissingImage } from './MissingImage'
import { bubbleBox, clipLength } from './mediaRules'
import { useMediaSource } from './useMediaSource'

const LONG_PRESS_MS = 350

export interface ChatMediaBubbleProps {
  roomId: Id
  messageId: Id
  media: MessageMedia
  /** Of a message that is still on its way. */
  localUri?: string
  /** When it was replaced. */
  version?: Iso | null
  onOpen(): void
  onLongPress(): void
}

/** A photo or a video inside a message. */
export function ChatMediaBubble(props: ChatMediaBubbleProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const { messageId, media, localUri, onOpen, onLongPress } = props
  const isVideo = media.kind === 'video'
  const box = [styles.box, bubbleBox(media)]
  const length = clipLength(media.duration_ms)
  const label = isVideo ? t('chat.media.a11yVideo', { length }) : t('chat.media.a11yPhoto')
  const badge = isVideo ? <LengthBadge icon="play" length={length} style={styles.corner} /> : null

  // presses go to the message, which sends again what has failed
  if (localUri && messageId.startsWith('local-')) {
    return (
      <View role="img" aria-label={label} style={[box, styles.untouchable]}>
        {isVideo ? null : (
          <RemoteImage source={{ uri: localUri }} fit="cover" style={StyleSheet.absoluteFill} />
        )}
        {badge}
      </View>
    )
  }
  return (
    <Pressable
      role="button"
      aria-label={label}
      accessibilityHint={t('chat.media.openHint')}
      delayLongPress={LONG_PRESS_MS}
      onLongPress={onLongPress}
      onPress={onOpen}
      style={box}
    >
      <Thumbnail {...props} />
      {badge}
    </Pressable>
  )
}

function Thumbnail({ media, ...address }: ChatMediaBubbleProps) {
  const palette = usePalette()
  const { source, failed } = useMediaSource(address, media.kind === 'video')
  if (source === 'failed') return <MissingImage />
  if (!source) return <ActivityIndicator color={palette.primary} />
  return (
    <RemoteImage source={source} fit="cover" fadeMs={150} style={StyleSheet.absoluteFill} onError={failed} />
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    box: {
      alignItems: 'center',
      backgroundColor: palette.background,
      borderRadius: 12,
      justifyContent: 'center',
      marginVertical: 2,
      maxWidth: '100%', // of the message, which is narrower on a small phone
      overflow: 'hidden',
    },
    corner: { bottom: spacing.sm, start: spacing.sm },
    untouchable: { pointerEvents: 'none' },
  })
