import { useMemo } from 'react'
import { StyleSheet, View } from 'react-native'
import { qrRuns } from './qrRuns'
import { nativeDir, webLtr } from './theme'

/** Modules of white around the code. */
const MARGIN = 2

export interface QrCodeProps {
  value: string
  size?: number
}

export function QrCode({ value, size = 220 }: QrCodeProps) {
  const { modules, rows } = useMemo(() => qrRuns(value), [value])
  const cell = Math.floor(size / (modules + 2 * MARGIN))
  return (
    // never mirrored: no reader would know it
    <View role="img" {...webLtr} style={[styles.box, nativeDir('ltr'), { padding: cell * MARGIN }]}>
      {rows.map((runs, row) => (
        <View key={row} style={[styles.row, { height: cell, width: cell * modules }]}>
          {runs.map(([start, length], index) => {
            const [before = 0, taken = 0] = runs[index - 1] ?? []
            return (
              <View
                key={start}
                style={[styles.dark, { marginLeft: cell * (start - before - taken), width: cell * length }]}
              />
            )
          })}
        </View>
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  box: { alignSelf: 'center', backgroundColor: '#FFFFFF', borderRadius: 12 },
  dark: { backgroundColor: '#000000', height: '100%' },
  row: { flexDirection: 'row' },
})
