import { StyleSheet } from 'react-native'
import { useTranslation } from '../../i18n/i18n'
import type { FriendGroup } from '../../services/records/friends'
import { Button } from '../../ui/Button'
import { IconText } from '../../ui/IconText'
import { Dialog } from '../../ui/Sheet'
import { type Palette, useThemedStyles } from '../../ui/theme'

export interface MakeInternalDialogProps {
  /** Null: closed. */
  group: FriendGroup | null
  busy: boolean
  onConfirm(): void
  onClose(): void
}

/** It can't be undone, so it is asked. */
export function MakeInternalDialog({ group, busy, onConfirm, onClose }: MakeInternalDialogProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  if (!group) return null
  return (
    <Dialog visible title={t('friendGroups.shareTitle', { name: group.name })} onBack={onClose}>
      <IconText icon="warning-outline" style={styles.warning}>
        {t('friendGroups.shareWarning')}
      </IconText>
      <Button label={t('friendGroups.shareConfirm')} busy={busy} onPress={onConfirm} />
      <Button
        variant="secondary"
        label={t(busy ? 'friendMenu.close' : 'friendGroups.shareCancel')}
        onPress={onClose}
      />
    </Dialog>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({ warning: { color: palette.warning, fontSize: 15 } })
