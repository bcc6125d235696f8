import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { spacing } from '../../ui/theme'

/** Chips of which one is chosen. */
export function ChipRow({ label, children }: { label: string; children: ReactNode }) {
  return (
    <View role="radiogroup" aria-label={label} style={styles.row}>
      {children}
    </View>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', flexShrink: 1, flexWrap: 'wrap', gap: spacing.sm },
})
