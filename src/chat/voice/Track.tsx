import { StyleSheet, View } from 'react-native'

export interface TrackProps {
  /** From 0 to 1. */
  fraction: number
  color: string
}

/** How far a recording is. */
export function Track({ fraction, color }: TrackProps) {
  return (
    <View style={styles.track}>
      <View style={[StyleSheet.absoluteFill, { backgroundColor: color, opacity: 0.3 }]} />
      <View style={[styles.done, { backgroundColor: color, width: `${Math.round(fraction * 100)}%` }]} />
    </View>
  )
}

const styles = StyleSheet.create({
  done: { height: '100%' },
  track: { borderRadius: 2, height: 4, overflow: 'hidden' },
})
