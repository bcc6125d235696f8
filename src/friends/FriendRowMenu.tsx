import { View } from 'react-native'
import { useTranslation } from '../i18n/i18n'
import { Button } from '../ui/Button'
import type { IconName } from '../ui/Glyph'
import { BottomSheet } from '../ui/Sheet'
import { SheetRow } from '../ui/SheetRow'

const ACTIONS = [
  { key: 'groups', icon: 'people-outline', danger: false },
  { key: 'report', icon: 'flag-outline', danger: false },
  { key: 'block', icon: 'ban-outline', danger: true },
  { key: 'remove', icon: 'person-remove-outline', danger: true },
] as const satisfies { key: string; icon: IconName; danger: boolean }[]
export type RowAction = (typeof ACTIONS)[number]['key']

export interface FriendRowMenuProps {
  /** Null: closed. */
  name: string | null
  onClose(): void
  onPick(action: RowAction): void
}

export function FriendRowMenu({ name, onClose, onPick }: FriendRowMenuProps) {
  const { t } = useTranslation()
  if (name === null) return null
  return (
    <BottomSheet
      visible
      title={name}
      closeLabel={t('friendMenu.close')}
      onClose={onClose}
      footer={<Button variant="secondary" label={t('friendMenu.close')} onPress={onClose} />}
    >
      <View>
        {ACTIONS.map(({ key, icon, danger }) => (
          <SheetRow
            key={key}
            icon={icon}
            danger={danger}
            label={t(`friendMenu.${key}`)}
            onPress={() => onPick(key)}
          />
        ))}
      </View>
    </BottomSheet>
  )
}
