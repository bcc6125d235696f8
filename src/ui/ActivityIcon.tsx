import { StyleSheet, View } from 'react-native'
import { activityVisual } from './activityTypes'
import { Glyph, type MciName } from './Glyph'
import { withAlpha } from './theme'

export function ActivityIcon({ activityType, size = 28 }: { activityType: string; size?: number }) {
  const { color, icon } = activityVisual(activityType)
  return (
    <View
      aria-hidden
      style={[
        styles.disc,
        {
          backgroundColor: color,
          borderRadius: size / 2,
          boxShadow: `0 0 8px ${withAlpha(color, 0.6)}`,
          height: size,
          width: size,
        },
      ]}
    >
      <View style={[styles.sheen, { width: 0.5 * size }]} />
      <Glyph mci={icon as MciName} size={Math.round(0.58 * size)} color="#FFFFFF" />
    </View>
  )
}

const styles = StyleSheet.create({
  disc: {
    alignItems: 'center',
    borderColor: 'rgba(255,255,255,0.35)',
    borderWidth: 1,
    justifyContent: 'center',
  },
  sheen: {
    alignSelf: 'center',
    backgroundColor: 'rgba(255,255,255,0.55)',
    borderRadius: 1,
    height: 1.5,
    position: 'absolute',
    top: 2,
  },
})
