import { Pressable, StyleSheet } from 'react-native'
import { useTranslation } from '../i18n/i18n'
import { Button } from '../ui/Button'
import { tapFeedback } from '../ui/feedback'
import { Glyph, type IconName } from '../ui/Glyph'
import { BottomSheet } from '../ui/Sheet'
import { Text } from '../ui/Text'
import { type Palette, spacing, usePalette, useThemedStyles } from '../ui/theme'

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
  const styles = useThemedStyles(makeStyles)
  const palette = usePalette()
  if (name === null) return null
  return (
    <BottomSheet visible title={name} closeLabel={t('friendMenu.close')} onClose={onClose}>
      {ACTIONS.map(({ key, icon, danger }) => (
        <Pressable
          key={key}
          role="button"
          onPress={() => {
            tapFeedback()
            onPick(key)
          }}
          style={({ pressed }) => [styles.row, pressed && styles.pressed]}
        >
          <Glyph name={icon} size={22} color={danger ? palette.danger : palette.text} />
          <Text style={[styles.text, danger && styles.danger]}>{t(`friendMenu.${key}`)}</Text>
        </Pressable>
      ))}
      <Button variant="secondary" label={t('friendMenu.close')} onPress={onClose} />
    </BottomSheet>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    danger: { color: palette.danger },
    pressed: { opacity: 0.6 },
    row: { alignItems: 'center', flexDirection: 'row', gap: spacing.md, minHeight: 52 },
    text: { color: palette.text, flexShrink: 1, fontSize: 16 },
  })
