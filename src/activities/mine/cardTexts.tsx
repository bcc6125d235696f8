import { StyleSheet, View } from 'react-native'
import { useTranslation } from '../../i18n/i18n'
import type { Person } from '../../services/records/common'
import { Avatar } from '../../ui/Avatar'
import type { IconName } from '../../ui/Glyph'
import { IconText } from '../../ui/IconText'
import { Text } from '../../ui/Text'
import { type Palette, spacing, textStart, useThemedStyles } from '../../ui/theme'

export function CardTitle({ children }: { children: string }) {
  const styles = useThemedStyles(makeStyles)
  return (
    <Text role="heading" numberOfLines={1} style={styles.title}>
      {children}
    </Text>
  )
}

export function Fact({ icon, children }: { icon: IconName; children: string }) {
  return (
    <IconText icon={icon} style={useThemedStyles(makeStyles).text}>
      {children}
    </IconText>
  )
}

/** After the title, what people look for first. */
export function When({ children }: { children: string }) {
  return (
    <IconText icon="time-outline" style={useThemedStyles(makeStyles).when}>
      {children}
    </IconText>
  )
}

export function Host({ owner }: { owner: Person }) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  return (
    <View style={styles.host}>
      <Avatar uri={owner.avatar_url} name={owner.display_name} size={24} />
      <Text style={styles.text}>
        {t('activitiesTab.host', { name: owner.display_name || t('nearby.anonymous') })}
      </Text>
    </View>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    host: { alignItems: 'center', flexDirection: 'row', gap: spacing.sm },
    text: { color: palette.text, flexShrink: 1, fontSize: 15, textAlign: textStart },
    title: {
      alignSelf: 'flex-start', // at the same end in all letters
      color: palette.text,
      fontSize: 18,
      fontWeight: '700',
      textAlign: textStart,
    },
    when: { color: palette.text, flexShrink: 1, fontSize: 15, fontWeight: '700', textAlign: textStart },
  })
