import { useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { type BareKey, useTranslation } from '../../i18n/i18n'
import type { DeleteScope } from '../../services/api'
import type { Id } from '../../services/records/common'
import { tapFeedback } from '../../ui/feedback'
import type { IconName } from '../../ui/Glyph'
import { BottomSheet } from '../../ui/Sheet'
import { SheetRow } from '../../ui/SheetRow'
import { Text } from '../../ui/Text'
import { type Palette, spacing, useThemedStyles } from '../../ui/theme'
import { canDeleteForEveryone, canEditMessage } from '../session/messageRules'
import { myReactionOf, QUICK_REACTIONS } from '../session/reactions'
import type { ChatRow } from '../session/rows'

export interface MessageMenuProps {
  /** Null: nothing is shown. */
  target: ChatRow | null
  myUserId: Id
  onClose(): void
  onDelete(row: ChatRow, scope: DeleteScope): void
  onShare(row: ChatRow, mode: 'share' | 'save'): void
  /** Absent in a closed room, as the next two. */
  onEdit?(row: ChatRow): void
  onReact?(row: ChatRow, emoji: string): void
  onReplace?(row: ChatRow): void
}

/** What one can do with a message. */
export function MessageMenu({ target, onClose, ...props }: MessageMenuProps) {
  const { t } = useTranslation()
  return (
    <BottomSheet
      visible={target !== null}
      onClose={onClose}
      label={target?.body ?? t('chat.title')}
      closeLabel={t('group.close')}
    >
      {target ? <Entries key={target.id} target={target} onClose={onClose} {...props} /> : null}
    </BottomSheet>
  )
}

interface Entry {
  text: BareKey
  icon: IconName
  run(): void
  danger?: boolean
  staysOpen?: boolean
}

function Entries({
  target,
  myUserId,
  onClose,
  onDelete,
  onShare,
  onEdit,
  onReact,
  onReplace,
}: MessageMenuProps & { target: ChatRow }) {
  const { t } = useTranslation()
  const [sharing, setSharing] = useState(false)
  const media = target.deleted_at ? undefined : target.media
  const isVideo = media?.kind === 'video'
  const isSystem = target.kind === 'system' || target.sender_id === 'system'
  const canChange = canEditMessage(target, myUserId) && !isSystem

  const entries: (Entry | false | undefined)[] = sharing
    ? [
        { text: 'chat.media.shareTo', icon: 'share-outline', run: () => onShare(target, 'share') },
        {
          text: isVideo ? 'chat.media.saveVideo' : 'chat.media.savePhoto',
          icon: 'download-outline',
          run: () => onShare(target, 'save'),
        },
        {
          text: 'chat.media.back',
          icon: 'arrow-undo-outline',
          run: () => setSharing(false),
          staysOpen: true,
        },
      ]
    : [
        media && {
          text: 'chat.media.share',
          icon: 'share-outline',
          run: () => setSharing(true),
          staysOpen: true,
        },
        media &&
          canChange &&
          onReplace && {
            text: isVideo ? 'chat.media.replaceVideo' : 'chat.media.replacePhoto',
            icon: 'images-outline',
            run: () => onReplace(target),
          },
        !media &&
          !target.voice &&
          canChange &&
          onEdit && { text: 'chat.edit', icon: 'pencil-outline', run: () => onEdit(target) },
        { text: 'chat.deleteForMe', icon: 'trash-outline', run: () => onDelete(target, 'me'), danger: true },
        canDeleteForEveryone(target, myUserId) &&
          !isSystem && {
            text: 'chat.deleteForEveryone',
            icon: 'trash',
            run: () => onDelete(target, 'everyone'),
            danger: true,
          },
        { text: 'group.cancel', icon: 'close-outline', run: () => undefined },
      ]
  return (
    <View>
      {onReact && !sharing && !target.deleted_at && !isSystem ? (
        <QuickReactions
          mine={myReactionOf(target.reactions, myUserId)}
          onReact={emoji => {
            onClose()
            onReact(target, emoji)
          }}
        />
      ) : null}
      {entries.map(entry =>
        entry ? (
          <SheetRow
            key={entry.text}
            icon={entry.icon}
            label={t(entry.text)}
            danger={entry.danger}
            onPress={() => {
              if (!entry.staysOpen) onClose()
              entry.run()
            }}
          />
        ) : null,
      )}
    </View>
  )
}

function QuickReactions({ mine, onReact }: { mine: string | null; onReact(emoji: string): void }) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  return (
    <View role="group" aria-label={t('reactions.barA11y')} style={styles.reactions}>
      {QUICK_REACTIONS.map(emoji => (
        <Pressable
          key={emoji}
          role="checkbox"
          aria-checked={emoji === mine}
          aria-label={t('reactions.reactWith', { emoji })}
          style={[styles.reaction, emoji === mine && styles.chosen]}
          onPress={() => {
            tapFeedback()
            onReact(emoji)
          }}
        >
          <Text allowFontScaling={false} style={emojiSize}>
            {emoji}
          </Text>
        </Pressable>
      ))}
    </View>
  )
}

/** The same for every size of text, or they would not fit beside each other. */
const emojiSize = { fontSize: 24 }

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    chosen: { backgroundColor: palette.accentSoft, borderColor: palette.primary },
    reaction: {
      alignItems: 'center',
      borderColor: 'transparent',
      borderRadius: 22,
      borderWidth: 1,
      flex: 1,
      height: 44,
      justifyContent: 'center',
      maxWidth: 56,
    },
    reactions: { flexDirection: 'row', justifyContent: 'space-between', paddingBottom: spacing.sm },
  })
