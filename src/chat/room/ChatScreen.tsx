import { useLocalSearchParams } from 'expo-router'
import { type ComponentRef, useCallback, useEffect, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { useTranslation } from '../../i18n/i18n'
import { MeetupRatingPrompt } from '../../nearby/rating/MeetupRatingPrompt'
import { KeyboardAvoider } from '../../platform/keyboard'
import { type DeleteScope, messageApi } from '../../services/api'
import { errorMessage } from '../../services/errorMessage'
import type { Id } from '../../services/records/common'
import { useRealtime } from '../../shell/realtime/realtime'
import { useSides } from '../../ui/sides'
import { Text } from '../../ui/Text'
import { type Palette, spacing, useThemedStyles } from '../../ui/theme'
import { useUntilLeft } from '../../ui/useUntilLeft'
import { MediaSheets } from '../media/MediaSheets'
import { useChatMedia } from '../media/useChatMedia'
import { ChatHeader } from '../options/ChatHeader'
import { RoomNotices } from '../options/RoomNotices'
import { RoomSheets } from '../options/RoomSheets'
import { useRoomOptions } from '../options/useRoomOptions'
import type { ChatRow } from '../session/rows'
import { ChatProvider, useChat, useOpenChat } from '../session/useChat'
import { useRoomVoices } from '../voice/useRoomVoices'
import { Composer } from './Composer'
import { createComposer } from './composerState'
import { draftFromParam } from './composerText'
import { chatColumn, MessageList } from './MessageList'
import { MessageMenu } from './MessageMenu'

/** One chat, opened by its room, or by the request that led to it. */
export function ChatScreen() {
  const { id = '', draft } = useLocalSearchParams<{ id: string; draft?: string | string[] }>()
  const roomId = useRealtime().roomIdFor(id)
  return <OpenChat key={roomId} roomId={roomId} draft={draftFromParam(draft)} />
}

function OpenChat({ roomId, draft }: { roomId: Id; draft: string }) {
  return (
    <ChatProvider value={useOpenChat(roomId)}>
      <Room draft={draft} />
    </ChatProvider>
  )
}

function Room({ draft }: { draft: string }) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const { bottom } = useSafeAreaInsets()
  const { start, end } = useSides()
  const { closed, session, userId, connected, isOffline, loading, error, notice } = useChat()
  const [composer, setComposer] = useState(() => createComposer(session, draft))
  const lastDraft = useRef(draft)
  useEffect(() => {
    if (!draft || draft === lastDraft.current) return
    lastDraft.current = draft
    setComposer(createComposer(session, draft)) // somebody has come back to this screen with another one
  }, [session, draft])
  const options = useRoomOptions()
  const media = useChatMedia()
  useRoomVoices()
  const [target, setTarget] = useUntilLeft<ChatRow | null>(null)

  const body = useRef<ComponentRef<typeof View>>(null)
  const [above, setAbove] = useState(0)
  const measure = useCallback(() => body.current?.measureInWindow((_x, y) => setAbove(y)), [])

  const remove = async (row: ChatRow, scope: DeleteScope) => {
    session.setError(null)
    try {
      const changed = await messageApi.remove(row.id, scope)
      if (scope === 'me') session.removeRows([row.id])
      else if (changed) session.changeRow(row.id, changed)
    } catch (failure) {
      session.setError(errorMessage(t, failure))
    }
  }

  return (
    <View
      ref={body}
      onLayout={measure}
      style={[styles.screen, { paddingBottom: bottom, paddingEnd: end, paddingStart: start }]}
    >
      <ChatHeader options={options} />
      <KeyboardAvoider offset={above} style={styles.body}>
        <View style={chatColumn}>
          {connected ? null : (
            <Text aria-live="polite" style={styles.reconnecting}>
              {t('chat.reconnecting')}
            </Text>
          )}
          <RoomNotices options={options} />
          {isOffline && !loading ? (
            <Text role="alert" style={styles.offline}>
              {t('chat.offline')}
            </Text>
          ) : null}
        </View>
        <MessageList onLongPress={setTarget} onMedia={media.view} onPerson={options.enlarge} />
        <View style={[chatColumn, styles.below]}>
          {error ? (
            <Text role="alert" style={styles.error}>
              {error}
            </Text>
          ) : null}
          {notice ? (
            <Text aria-live="polite" style={styles.notice}>
              {notice}
            </Text>
          ) : null}
          {closed ? <Closed /> : <Composer composer={composer} onCamera={media.attach} />}
        </View>
      </KeyboardAvoider>
      <MessageMenu
        target={target}
        myUserId={userId}
        onClose={() => setTarget(null)}
        onDelete={remove}
        onShare={media.share}
        onEdit={closed ? undefined : row => composer.edit(row)}
        onReact={closed ? undefined : session.react}
        onReplace={closed ? undefined : media.startReplace}
      />
      <MediaSheets media={media} />
      <RoomSheets options={options} />
    </View>
  )
}

/** In place of the composer once nothing can be written any more. */
function Closed() {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const { roomId, removed, isDirect } = useChat()
  const text = removed ? 'group.youWereRemoved' : isDirect ? 'dm.unavailable' : 'chat.closed'
  return (
    <View style={styles.closed}>
      <Text style={styles.closedText}>{t(text)}</Text>
      {removed || isDirect ? null : <MeetupRatingPrompt intentId={roomId} />}
    </View>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    below: { flexShrink: 1 }, // as the composer in it does
    body: { flex: 1 },
    closed: { borderColor: palette.border, borderTopWidth: 1, gap: spacing.md, padding: spacing.md },
    closedText: { color: palette.muted, fontSize: 15, textAlign: 'center' },
    error: {
      color: palette.danger,
      fontSize: 14,
      paddingHorizontal: spacing.md,
      paddingVertical: spacing.xs,
    },
    notice: {
      color: palette.success,
      fontSize: 14,
      paddingHorizontal: spacing.md,
      paddingVertical: spacing.xs,
    },
    offline: {
      backgroundColor: palette.surface,
      color: palette.text,
      fontSize: 14,
      paddingHorizontal: spacing.md,
      paddingVertical: spacing.sm,
    },
    reconnecting: { color: palette.muted, fontSize: 13, paddingVertical: spacing.xs, textAlign: 'center' },
    screen: { backgroundColor: palette.background, flex: 1 },
  })
