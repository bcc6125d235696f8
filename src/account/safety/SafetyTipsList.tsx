import { StyleSheet, View } from 'react-native'
import { useTranslation } from '../../i18n/i18n'
import { Glyph, type IconName } from '../../ui/Glyph'
import { Text } from '../../ui/Text'
import { type Palette, spacing, usePalette, useThemedStyles } from '../../ui/theme'
import { useEmergencyNumber } from './currentCountry'

const SAFETY_TIP_IDS = ['public', 'tell', 'ownWay', 'privateInfo', 'leave', 'emergency'] as const

const ICONS: Record<(typeof SAFETY_TIP_IDS)[number], IconName> = {
  public: 'people-outline',
  tell: 'chatbubble-ellipses-outline',
  ownWay: 'walk-outline',
  privateInfo: 'lock-closed-outline',
  leave: 'exit-outline',
  emergency: 'call-outline',
}

export function SafetyTipsList() {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const palette = usePalette()
  const police = useEmergencyNumber()
  return (
    <View style={styles.list}>
      {SAFETY_TIP_IDS.map(id => (
        <View key={id} style={styles.tip}>
          <Glyph name={ICONS[id]} size={22} color={id === 'emergency' ? palette.danger : palette.primary} />
          <Text style={styles.text}>{t(`safetyTips.tips.${id}`, { police })}</Text>
        </View>
      ))}
      <Text style={styles.disclaimer}>{t('safetyTips.disclaimer')}</Text>
    </View>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    disclaimer: { color: palette.muted, fontSize: 13 },
    list: { gap: spacing.md },
    text: { color: palette.text, flex: 1, fontSize: 15 },
    tip: { flexDirection: 'row', gap: spacing.md },
  })
