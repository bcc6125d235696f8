import { StyleSheet, useWindowDimensions } from 'react-native'
import { fittingSize } from './fittingSize'
import { QrCode } from './QrCode'
import { Text } from './Text'
import { type Palette, spacing, useThemedStyles } from './theme'

/** What the letters take up with the room between them. */
const SPACED = 1.45

/** A code to scan, and the same to type. */
export function QrWithCode({ payload, code }: { payload: string; code: string }) {
  const styles = useThemedStyles(makeStyles)
  const { height, width } = useWindowDimensions()
  const fontSize = Math.min(styles.code.fontSize, fittingSize(code, (width - 2 * spacing.lg) / SPACED))
  return (
    <>
      {/* on a phone on its side a camera still sees the whole of it */}
      <QrCode value={payload} size={Math.min(240, height / 2)} />
      <Text selectable style={[styles.code, { fontSize, letterSpacing: 0.15 * fontSize }]}>
        {code}
      </Text>
    </>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    code: {
      color: palette.text,
      fontSize: 22,
      fontWeight: '700',
      textAlign: 'center',
      writingDirection: 'ltr',
    },
  })
