import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { Glyph, type IconName } from '../../ui/Glyph'
import { Text } from '../../ui/Text'
import { nativeDir, spacing, useThemedStyles, webLtr } from '../../ui/theme'

export interface LengthBadgeProps {
  icon: IconName
  length: string
  /** In which corner it stands. */
  style: StyleProp<ViewStyle>
}

/** How long a video is, on its picture. */
export function LengthBadge({ icon, length, style }: LengthBadgeProps) {
  const styles = useThemedStyles(makeStyles)
  return (
    <View style={[styles.badge, style]}>
      <View {...webLtr} style={[styles.line, nativeDir('ltr')]}>
        <Glyph name={icon} size={12} color="#FFFFFF" />
        <Text style={styles.length}>{length}</Text>
      </View>
    </View>
  )
}

const makeStyles = () =>
  StyleSheet.create({
    badge: {
      backgroundColor: 'rgba(0,0,0,0.6)',
      borderRadius: 10,
      paddingHorizontal: spacing.sm,
      paddingVertical: 2,
      position: 'absolute',
    },
    length: { color: '#FFFFFF', fontSize: 12, fontWeight: '600' },
    line: { alignItems: 'center', flexDirection: 'row', gap: spacing.xs },
  })
