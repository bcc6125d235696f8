import { StyleSheet, View } from 'react-native'
import { useAccessibility } from './accessibility'
import { Button, type ButtonProps } from './Button'
import { spacing } from './theme'

type Answer = Pick<ButtonProps, 'label' | 'busy' | 'onPress'>

export interface AnswersProps {
  /** Read with each answer. Without it, those of several rows would sound the same. */
  question?: string
  yes: Answer
  no: Answer
  disabled?: boolean
}

/** Yes and no, side by side where both fit. */
export function Answers({ question, yes, no, disabled }: AnswersProps) {
  const { textScale } = useAccessibility().effective
  const named = (answer: Answer) =>
    question ? { ...answer, accessibilityLabel: `${answer.label}: ${question}` } : answer
  const half = { flexBasis: 120 * textScale, flexGrow: 1 }
  return (
    <View style={styles.answers}>
      <View style={half}>
        <Button {...named(yes)} disabled={disabled} />
      </View>
      <View style={half}>
        <Button {...named(no)} variant="secondary" disabled={disabled} />
      </View>
    </View>
  )
}

const styles = StyleSheet.create({ answers: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.sm } })
