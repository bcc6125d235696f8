import { StyleSheet } from 'react-native'
import { noteBlocked } from '../../account/safety/blockedPeople'
import { t as translate, useTranslation } from '../../i18n/i18n'
import { friendsApi } from '../../services/api'
import { errorMessage } from '../../services/errorMessage'
import type { Id, Person } from '../../services/records/common'
import { sessionGuard } from '../../services/sessionGuard'
import { Button } from '../../ui/Button'
import { showError, showPopup } from '../../ui/popups'
import { Dialog } from '../../ui/Sheet'
import { Text } from '../../ui/Text'
import { type Palette, useThemedStyles } from '../../ui/theme'

type Target = Pick<Person, 'id' | 'display_name'>
const nameOf = ({ display_name }: Target) => display_name || translate('nearby.anonymous')

export interface BlockSuggestionConfirmProps {
  /** Null: closed. */
  target: Target | null
  onClose(): void
  /** Takes the person out of the list for as long as `call` runs, and for good when it succeeds. */
  takeOut(id: Id, call: () => Promise<unknown>): Promise<void>
}

export function BlockSuggestionConfirm({ target, onClose, takeOut }: BlockSuggestionConfirmProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const block = async (person: Target) => {
    const isMine = sessionGuard()
    onClose()
    try {
      await takeOut(person.id, () => friendsApi.block(person.id))
      if (!isMine()) return
      noteBlocked(person.id)
      showPopup({ message: t('blockSuggestion.done', { name: nameOf(person) }), tone: 'success' })
    } catch (error) {
      if (isMine()) showError(errorMessage(t, error))
    }
  }
  if (!target) return null
  const name = nameOf(target)
  return (
    <Dialog
      visible
      title={t('blockSuggestion.title', { name })}
      closeLabel={t('blockSuggestion.cancel')}
      onClose={onClose}
    >
      <Text style={styles.text}>{t('blockSuggestion.body', { name })}</Text>
      <Button variant="danger" label={t('blockSuggestion.confirm')} onPress={() => void block(target)} />
      <Button variant="secondary" label={t('blockSuggestion.cancel')} onPress={onClose} />
    </Dialog>
  )
}

const makeStyles = (palette: Palette) => StyleSheet.create({ text: { color: palette.text, fontSize: 15 } })
