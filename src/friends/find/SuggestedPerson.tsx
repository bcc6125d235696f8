import type { ReactNode } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { useTranslation } from '../../i18n/i18n'
import type { Person } from '../../services/records/common'
import { Avatar } from '../../ui/Avatar'
import { useLargeTargets } from '../../ui/accessibility'
import { tapFeedback } from '../../ui/feedback'
import { Glyph, type IconName } from '../../ui/Glyph'
import { Text } from '../../ui/Text'
import { type Palette, spacing, usePalette, useThemedStyles } from '../../ui/theme'

export interface SuggestedPersonProps {
  person: Person
  /** Why this person is here. */
  about: ReactNode
  /** Null: the user has asked already. */
  add: { label: string; icon: IconName; onPress(): void } | null
  sentLabel: string
  dismissLabel: string
  onBlock(): void
  onDismiss(): void
}

export function SuggestedPerson({
  person,
  about,
  add,
  sentLabel,
  dismissLabel,
  onBlock,
  onDismiss,
}: SuggestedPersonProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const palette = usePalette()
  const large = useLargeTargets()
  const name = person.display_name || t('nearby.anonymous')
  const action = (icon: IconName, label: string, color: string, onPress: () => void) => (
    <Pressable
      role="button"
      aria-label={label}
      onPress={() => {
        tapFeedback()
        onPress()
      }}
      style={({ pressed }) => [styles.action, large && styles.large, pressed && styles.pressed]}
    >
      <Glyph name={icon} size={24} color={color} />
    </Pressable>
  )
  return (
    <View style={styles.row}>
      <Avatar uri={person.avatar_url} name={person.display_name} size={44} />
      <View style={styles.texts}>
        <Text numberOfLines={1} style={styles.name}>
          {name}
        </Text>
        {about}
        {add ? null : <Text style={styles.sent}>{`✓ ${sentLabel}`}</Text>}
      </View>
      {add ? action(add.icon, `${add.label}: ${name}`, palette.primary, add.onPress) : null}
      {action('ban-outline', t('blockSuggestion.button', { name }), palette.danger, onBlock)}
      {action('close', `${dismissLabel}: ${name}`, palette.muted, onDismiss)}
    </View>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    action: { alignItems: 'center', height: 44, justifyContent: 'center', width: 40 },
    large: { width: 44 },
    // as wide as the name, which else stands at the far end when its letters run the other way
    name: { alignSelf: 'flex-start', color: palette.text, fontSize: 16, fontWeight: '600' },
    pressed: { opacity: 0.6 },
    row: { alignItems: 'center', flexDirection: 'row', minHeight: 56 },
    sent: { color: palette.success, fontSize: 13 },
    texts: { flex: 1, gap: 2, paddingEnd: spacing.xs, paddingStart: spacing.sm },
  })
