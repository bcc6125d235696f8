import { StyleSheet, View } from 'react-native'
import { useTranslation } from '../i18n/i18n'
import type { Person } from '../services/records/common'
import { Avatar } from './Avatar'
import { Text } from './Text'
import { type Palette, useThemedStyles } from './theme'

export interface AvatarStackProps {
  people: readonly Person[]
  size?: number
  max?: number
}

/** Faces that overlap, and how many more there are. */
export function AvatarStack({ people, size = 28, max = 4 }: AvatarStackProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  if (people.length === 0) return null
  const more = people.length - max
  const names = people.map(({ display_name }) => display_name).filter(Boolean)
  const ring = { borderRadius: size / 2 + 2, marginStart: -size / 3 }
  return (
    <View
      accessible
      role="img"
      aria-label={names.join(', ')}
      style={[styles.stack, { paddingStart: size / 3 }]}
    >
      {people.slice(0, max).map(({ id, display_name, avatar_url }) => (
        <View key={id} style={[styles.ring, ring]}>
          <Avatar uri={avatar_url} name={display_name} size={size} />
        </View>
      ))}
      {more > 0 ? (
        <View style={[styles.ring, styles.more, ring, { minHeight: size + 4, minWidth: size + 4 }]}>
          <Text style={styles.count}>{t('group.more', { count: more })}</Text>
        </View>
      ) : null}
    </View>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    count: { color: palette.text, fontSize: 11, fontWeight: '600' },
    more: {
      alignItems: 'center',
      backgroundColor: palette.accentSoft,
      justifyContent: 'center',
      paddingHorizontal: 4,
    },
    ring: { borderColor: palette.surface, borderWidth: 2 },
    stack: { alignItems: 'center', flexDirection: 'row' },
  })
