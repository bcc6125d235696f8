import { StyleSheet, View } from 'react-native'
import { Button } from '../../ui/Button'
import { spacing } from '../../ui/theme'

interface Answer {
  label: string
  onPress(): void
}

export interface AnswersProps {
  yes: Answer
  no: Answer
  disabled: boolean
}

/** Yes and no, side by side where both fit. */
export function Answers({ yes, no, disabled }: AnswersProps) {
  return (
    <View style={styles.answers}>
      <View style={styles.answer}>
        <Button {...yes} disabled={disabled} />
      </View>
      <View style={styles.answer}>
        <Button {...no} variant="secondary" disabled={disabled} />
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  answer: { flexBasis: 120, flexGrow: 1 },
  answers: { flexDirection: 'row', flexWrap: 'wrap', gap: spacing.sm },
})
