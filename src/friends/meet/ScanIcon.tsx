import { StyleSheet, View, type ViewStyle } from 'react-native'
import { nativeDir, usePalette, webLtr } from '../../ui/theme'

const CELLS = [1, 0, 1, 0, 1, 0, 1, 1, 0]

/** A code in the frame of a camera. It is never mirrored: codes aren't either. */
export function ScanIcon({ size = 24 }: { size?: number }) {
  const palette = usePalette()
  const corner = Math.round(0.32 * size)
  const stroke = Math.max(2, Math.round(size / 10))
  const cell = Math.max(2, Math.round(0.14 * size))
  const bracket = (edges: ViewStyle) => (
    <View
      style={[
        styles.corner,
        { borderColor: palette.primary, borderRadius: 1.5 * stroke, height: corner, width: corner },
        edges,
      ]}
    />
  )
  return (
    <View aria-hidden {...webLtr} style={[styles.frame, nativeDir('ltr'), { height: size, width: size }]}>
      {bracket({ borderLeftWidth: stroke, borderTopWidth: stroke, left: 0, top: 0 })}
      {bracket({ borderRightWidth: stroke, borderTopWidth: stroke, right: 0, top: 0 })}
      {bracket({ borderBottomWidth: stroke, borderLeftWidth: stroke, bottom: 0, left: 0 })}
      {bracket({ borderBottomWidth: stroke, borderRightWidth: stroke, bottom: 0, right: 0 })}
      <View style={[styles.cells, { width: 3 * cell }]}>
        {CELLS.map((filled, place) => (
          <View
            key={place}
            style={[
              { borderRadius: cell / 4, height: cell, width: cell },
              filled === 1 && { backgroundColor: palette.text },
            ]}
          />
        ))}
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  cells: { flexDirection: 'row', flexWrap: 'wrap' },
  corner: { position: 'absolute' },
  frame: { alignItems: 'center', justifyContent: 'center' },
})
