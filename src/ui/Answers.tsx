import { StyleSheet, View } from 'react-native'
import { useAccessibility } from './accessibility'
import { Button, type ButtonProps } from './Button'
import { spacing } from './theme'

type Answer = Pick<ButtonProps, 'label' | 'accessibilityLabel' | 'busy' | 'onPress'>

export interface AnswersProps {
  yes: Answer
  no: Answer
  disabled?: boolean
}

/** Yes and no, side by side where both fit. */
export function Answers({ yes, no, disabled }: AnswersProps) {
  const { textScale } = useAccessibility().effective
  const half = { flexBasis: 120 * textScale, flexGrow: 1 }
  return (
    <View style={styles.answers}>
      <View style={half}>
        <Button {...yes} disabled={disabled} />
      </View>
      <View style={half}>
        <Button {...no} variant="secondary" disabled={disabled} />
      </View>
    </View>
  )
}

const styles = StyleSheet.create({ answers: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.sm } })
