import { useState } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { useTranslation } from '../../i18n/i18n'
import { friendsApi } from '../../services/api'
import { errorMessage } from '../../services/errorMessage'
import type { Person } from '../../services/records/common'
import { Avatar } from '../../ui/Avatar'
import { Button } from '../../ui/Button'
import { showError } from '../../ui/popups'
import { BottomSheet } from '../../ui/Sheet'
import { SheetRow } from '../../ui/SheetRow'
import { Text } from '../../ui/Text'
import { type Palette, spacing, usePalette, useThemedStyles } from '../../ui/theme'
import { useGuarded } from '../../ui/useGuarded'

export interface ChatContextMenuProps {
  visible: boolean
  person: Person
  onClose(): void
  /** The friendship has ended, and with it the chat. */
  onChatClosed(): void
  onOpenRetention(): void
  onOpenReportBlock(defaultBlock: boolean): void
}

/** What one can do about the other person of a chat between friends. */
export function ChatContextMenu({ visible, onClose, ...props }: ChatContextMenuProps) {
  const { t } = useTranslation()
  return (
    <BottomSheet
      visible={visible}
      label={t('chatMenu.open')}
      closeLabel={t('group.close')}
      onClose={onClose}
      footer={<Button variant="secondary" label={t('group.close')} onPress={onClose} />}
    >
      <Actions onClose={onClose} {...props} />
    </BottomSheet>
  )
}

/** Drawn anew each time the window opens, with nothing asked yet. */
function Actions({
  person,
  onClose,
  onChatClosed,
  onOpenRetention,
  onOpenReportBlock,
}: Omit<ChatContextMenuProps, 'visible'>) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const palette = usePalette()
  const [asked, setAsked] = useState(false)
  const name = person.display_name || t('nearby.anonymous')
  const removing = useGuarded(async () => {
    try {
      await friendsApi.remove(person.id)
      onClose()
      onChatClosed()
    } catch (error) {
      showError(errorMessage(t, error))
    }
  })
  const { busy } = removing
  const instead = (action: () => void) => () => {
    onClose()
    action()
  }
  return (
    <>
      <View style={styles.person}>
        <Avatar uri={person.avatar_url} name={person.display_name} size={48} />
        <Text style={styles.name}>{name}</Text>
      </View>
      <View>
        <SheetRow
          danger
          icon="ban-outline"
          label={t('chatMenu.block')}
          disabled={busy}
          onPress={instead(() => onOpenReportBlock(true))}
        />
        <SheetRow
          danger
          icon="flag-outline"
          label={t('chatMenu.report')}
          disabled={busy}
          onPress={instead(() => onOpenReportBlock(false))}
        />
        <SheetRow
          danger
          icon="person-remove-outline"
          label={t('chatMenu.remove_friend')}
          disabled={busy}
          onPress={() => setAsked(true)}
        />
        {asked ? (
          <View style={styles.question}>
            <Text aria-live="polite" style={styles.text}>
              {t('chatMenu.remove_friendConfirm', { name })}
            </Text>
            {busy ? (
              <ActivityIndicator color={palette.primary} aria-label={t('common.loading')} />
            ) : (
              <>
                <Button variant="danger" label={t('chatMenu.remove_friendYes')} onPress={removing.run} />
                <Button variant="secondary" label={t('group.cancel')} onPress={() => setAsked(false)} />
              </>
            )}
          </View>
        ) : null}
        <SheetRow
          icon="timer-outline"
          label={t('chatMenu.retention')}
          disabled={busy}
          onPress={instead(onOpenRetention)}
        />
      </View>
    </>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    name: { color: palette.text, flexShrink: 1, fontSize: 18, fontWeight: '700' },
    person: { alignItems: 'center', flexDirection: 'row', gap: spacing.md },
    question: { gap: spacing.sm, paddingBottom: spacing.sm },
    text: { color: palette.text, fontSize: 15 },
  })
