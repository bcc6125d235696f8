import { Pressable, StyleSheet, View } from 'react-native'
import { useDirectChat } from '../chat/direct/useDirectChat'
import { useTranslation } from '../i18n/i18n'
import type { Id } from '../services/records/common'
import type { Friend } from '../services/records/friends'
import { Avatar } from '../ui/Avatar'
import { Button } from '../ui/Button'
import { Card } from '../ui/Card'
import { Glyph } from '../ui/Glyph'
import { Text } from '../ui/Text'
import { type Palette, spacing, usePalette, useThemedStyles } from '../ui/theme'
import { useHiddenToday } from '../ui/useHiddenToday'
import { LeavingRows } from './LeavingRows'

const SHOWN = 3

export function birthdayFriends(friends: readonly Friend[], hidden: ReadonlySet<Id>): Friend[] {
  return friends.filter(friend => friend.birthday_today === true && !hidden.has(friend.id)).slice(0, SHOWN)
}

/** Whose birthday it is, with a greeting that only has to be sent. */
export function BirthdayCard({ friends }: { friends: readonly Friend[] }) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const palette = usePalette()
  const chat = useDirectChat()
  const [hidden, hide] = useHiddenToday('mevra.birthdaysSeen')
  const shown = birthdayFriends(friends, hidden)
  return (
    <LeavingRows ids={shown.map(({ id }) => id)}>
      <Card accessibilityRole="summary">
        {shown.map(({ id, display_name, avatar_url }) => {
          const name = display_name || t('nearby.anonymous')
          return (
            <View key={id} style={styles.row}>
              <View>
                <Avatar uri={avatar_url} name={display_name} size={40} />
                <View style={styles.badge}>
                  <Glyph mci="cake-variant" size={14} color={palette.primary} />
                </View>
              </View>
              <View style={styles.texts}>
                <Text style={styles.text}>{t('birthday.today', { name })}</Text>
                <Button
                  icon="gift-outline"
                  label={t('birthday.send')}
                  accessibilityLabel={t('birthday.sendA11y', { name })}
                  disabled={chat.opening !== null}
                  onPress={() => chat.open(id, t('birthday.greetingDraft', { name }))}
                />
              </View>
              <Pressable
                role="button"
                aria-label={t('birthday.dismissA11y', { name })}
                onPress={() => hide(id)}
                style={({ pressed }) => [styles.close, pressed && styles.pressed]}
              >
                <Glyph name="close" size={20} color={palette.muted} />
              </Pressable>
            </View>
          )
        })}
      </Card>
    </LeavingRows>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    badge: {
      backgroundColor: palette.surface,
      borderRadius: 10,
      bottom: -4,
      end: -4,
      padding: 2,
      position: 'absolute',
    },
    close: { alignItems: 'center', height: 44, justifyContent: 'center', width: 44 },
    pressed: { opacity: 0.6 },
    row: { alignItems: 'flex-start', flexDirection: 'row', gap: spacing.md },
    text: { color: palette.text, fontSize: 15, fontWeight: '600' },
    texts: { flex: 1, gap: spacing.sm },
  })
