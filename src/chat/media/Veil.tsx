import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { Text } from '../../ui/Text'
import { spacing, usePalette, useThemedStyles } from '../../ui/theme'

/** Covers a window, and takes every touch, while something is made ready. */
export function Veil({ text }: { text: string }) {
  const styles = useThemedStyles(makeStyles)
  return (
    <View style={styles.veil}>
      <ActivityIndicator size="large" color={usePalette().primary} />
      <Text aria-live="polite" style={styles.text}>
        {text}
      </Text>
    </View>
  )
}

const makeStyles = () =>
  StyleSheet.create({
    text: { color: '#FFFFFF', fontSize: 16 },
    veil: {
      ...StyleSheet.absoluteFill,
      alignItems: 'center',
      backgroundColor: 'rgba(0,0,0,0.7)',
      gap: spacing.md,
      justifyContent: 'center',
    },
  })
