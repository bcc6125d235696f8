import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { useRequiredSession } from '../account/session'
import { useTranslation } from '../i18n/i18n'
import type { DeleteScope } from '../services/api'
import { errorMessage } from '../services/errorMessage'
import type { Id } from '../services/records/common'
import { useRealtime } from '../shell/realtime/realtime'
import { Button } from '../ui/Button'
import { showError } from '../ui/popups'
import { Dialog } from '../ui/Sheet'
import { Text } from '../ui/Text'
import { type Palette, useThemedStyles } from '../ui/theme'
import { useGuarded } from '../ui/useGuarded'
import { forgetUnsent } from './session/outbox'
import { markRoomRead } from './unread/unreadChats'

export interface ChatDeleteDialogProps {
  /** Null: nothing is shown. */
  roomId: Id | null
  canDeleteForEveryone: boolean
  onClose(): void
  onDeleted(scope: DeleteScope): void
}

export function ChatDeleteDialog({
  roomId,
  canDeleteForEveryone,
  onClose,
  onDeleted,
}: ChatDeleteDialogProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const { userId } = useRequiredSession()
  const { deleteChat } = useRealtime()
  const [running, setRunning] = useState<DeleteScope | null>(null)
  const { busy, run } = useGuarded(async (scope: DeleteScope) => {
    if (!roomId) return
    setRunning(scope)
    try {
      await deleteChat(roomId, scope)
      markRoomRead(roomId)
      forgetUnsent({ roomId, userId })
      onClose()
      onDeleted(scope)
    } catch (error) {
      showError(errorMessage(t, error))
    }
    setRunning(null)
  })
  const button = (scope: DeleteScope) => ({
    variant: 'danger' as const,
    busy: running === scope,
    disabled: busy,
    onPress: () => void run(scope),
  })
  return (
    <Dialog
      visible={roomId !== null}
      title={t('chatDelete.title')}
      closeLabel={t('chatDelete.cancel')}
      onClose={busy ? undefined : onClose}
    >
      <Text style={styles.text}>{t(canDeleteForEveryone ? 'chatDelete.body' : 'chatDelete.bodyMeOnly')}</Text>
      <Button label={t('chatDelete.forMe')} {...button('me')} />
      {canDeleteForEveryone ? <Button label={t('chatDelete.forEveryone')} {...button('everyone')} /> : null}
      <Button variant="secondary" label={t('chatDelete.cancel')} disabled={busy} onPress={onClose} />
    </Dialog>
  )
}

const makeStyles = (palette: Palette) => StyleSheet.create({ text: { color: palette.text, fontSize: 16 } })
