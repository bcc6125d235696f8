import { Pressable, StyleSheet } from 'react-native'
import { useTranslation } from '../i18n/i18n'
import { openUrl } from '../platform/links'
import { buildSettings } from '../services/buildSettings'
import { useLargeTargets } from './accessibility'
import { Text } from './Text'
import { type Palette, spacing, useThemedStyles } from './theme'

/** Due wherever a place is shown that the network gave. */
export function IpAttribution() {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const large = useLargeTargets()
  return (
    <Pressable
      role="link"
      hitSlop={8}
      onPress={() => openUrl(buildSettings.ipGeolocationUrl).catch(() => undefined)}
      style={[styles.link, large && styles.large]}
    >
      <Text style={styles.text}>{t('appInfo.ipAttribution')}</Text>
    </Pressable>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    large: { justifyContent: 'center', minHeight: 44 },
    link: { alignSelf: 'flex-start', marginTop: spacing.sm },
    text: { color: palette.muted, fontSize: 12, textDecorationLine: 'underline' },
  })
