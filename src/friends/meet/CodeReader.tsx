import { StyleSheet } from 'react-native'
import { Button } from '../../ui/Button'
import { Input } from '../../ui/Input'
import { Text } from '../../ui/Text'
import { type Palette, useThemedStyles } from '../../ui/theme'
import { QrScanner } from './QrScanner'
import { filterTypedCode } from './scanCodes'
import { useCodes } from './useCodes'

export interface CodeReaderProps {
  hint: string
  placeholder: string
  action: string
  /** How many symbols a code may have, the longest last. */
  lengths: readonly number[]
  typed: string
  onType(text: string): void
  onDone(): void
}

/** Takes a code from the camera, or from whoever types it. */
export function CodeReader({ hint, placeholder, action, lengths, typed, onType, onDone }: CodeReaderProps) {
  const styles = useThemedStyles(makeStyles)
  const codes = useCodes(onDone)
  const isWhole = lengths.includes(typed.length)
  const take = () => void codes.take(typed)
  return (
    <>
      <QrScanner onScanned={codes.see} />
      <Text style={styles.hint}>{hint}</Text>
      <Input
        ltr
        aria-label={hint}
        placeholder={placeholder}
        autoCapitalize="characters"
        autoCorrect={false}
        value={typed}
        onChangeText={text => onType(filterTypedCode(text, lengths.at(-1)))}
        onSubmitEditing={isWhole ? take : undefined}
        style={styles.code}
      />
      <Button label={action} busy={codes.busy} disabled={!isWhole} onPress={take} />
    </>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    code: { fontSize: 18, letterSpacing: 2 },
    hint: { color: palette.muted, fontSize: 14 },
  })
