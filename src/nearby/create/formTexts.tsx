import { StyleSheet, type TextProps, View, type ViewProps } from 'react-native'
import { FieldLabel } from '../../ui/FieldLabel'
import { Text } from '../../ui/Text'
import { type Palette, spacing, textStart, useThemedStyles } from '../../ui/theme'

/** One question of the form. */
export function FormPart(props: ViewProps) {
  return <View {...props} style={styles.part} />
}

/** What the choices below it are about. */
export function FormLabel(props: TextProps) {
  return <FieldLabel role="heading" {...props} />
}

export function Hint(props: TextProps) {
  return <Text {...props} style={useThemedStyles(makeStyles).hint} />
}

/** Why the activity can't be published as it is. */
export function Problem(props: TextProps) {
  return <Text role="alert" {...props} style={useThemedStyles(makeStyles).problem} />
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    hint: { color: palette.muted, fontSize: 14, textAlign: textStart },
    problem: { color: palette.danger, fontSize: 14, textAlign: textStart },
  })

const styles = StyleSheet.create({ part: { gap: spacing.sm } })
