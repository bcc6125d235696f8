import { Pressable, StyleSheet, View } from 'react-native'
import { useTranslation } from '../i18n/i18n'
import { FieldLabel } from '../ui/FieldLabel'
import { tapFeedback } from '../ui/feedback'
import { Input } from '../ui/Input'
import { RemoveButton } from '../ui/RemoveButton'
import { useOff } from '../ui/sentForm'
import { Text } from '../ui/Text'
import { type Palette, spacing, textStart, useThemedStyles } from '../ui/theme'
import { type ChildDraft, MAX_CHILDREN, newChild, parseChildAge } from './family'

export interface ChildrenFieldProps {
  value: readonly ChildDraft[]
  /** Is given the change, not the list: two quick ones must both be kept. */
  onChange(change: (rows: ChildDraft[]) => ChildDraft[]): void
  disabled?: boolean
}

export function ChildrenField({ value, onChange, disabled: isOff }: ChildrenFieldProps) {
  const { disabled, isPale } = useOff(isOff)
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const isFull = value.length >= MAX_CHILDREN

  const setAge = (id: string, text: string) => {
    const ageText = text.replace(/\D/g, '').slice(0, 2)
    onChange(rows => rows.map(row => (row.id === id ? { ...row, ageText } : row)))
  }
  const add = () => {
    tapFeedback()
    onChange(rows => (rows.length < MAX_CHILDREN ? [...rows, newChild()] : rows))
  }

  return (
    <View style={styles.field}>
      <FieldLabel>{t('children.label')}</FieldLabel>
      <Text style={styles.hint}>{t('children.hint')}</Text>
      {value.map(({ id, ageText }, i) => {
        const isWrong = ageText !== '' && parseChildAge(ageText) === null
        return (
          <View key={id} style={styles.child}>
            <View style={styles.row}>
              <Input
                aria-label={t('children.ageA11y', { n: i + 1 })}
                invalid={isWrong}
                placeholder={t('children.agePlaceholder')}
                inputMode="numeric"
                value={ageText}
                onChangeText={text => setAge(id, text)}
                editable={!disabled}
                style={styles.age}
              />
              <RemoveButton
                label={t('children.remove', { n: i + 1 })}
                size={20}
                disabled={disabled}
                onPress={() => onChange(rows => rows.filter(row => row.id !== id))}
              />
            </View>
            {isWrong ? (
              <Text role="alert" style={styles.error}>
                {t('children.ageRange')}
              </Text>
            ) : null}
          </View>
        )
      })}
      <Pressable
        role="button"
        aria-label={t('children.add')}
        aria-disabled={disabled || isFull}
        disabled={disabled || isFull}
        onPress={add}
        style={[styles.add, (isPale || isFull) && styles.dimmed]}
      >
        <Text style={styles.addText}>{t('children.add')}</Text>
      </Pressable>
      {isFull ? <Text style={styles.hint}>{t('children.max', { max: MAX_CHILDREN })}</Text> : null}
    </View>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    add: { alignSelf: 'flex-start', justifyContent: 'center', minHeight: 44 },
    addText: { color: palette.primary, fontSize: 16, fontWeight: '600' },
    age: {
      minHeight: 44,
      paddingVertical: spacing.sm,
      textAlign: 'center',
      width: 120,
      writingDirection: 'ltr',
    },
    child: { gap: spacing.xs },
    dimmed: { opacity: 0.35 },
    error: { color: palette.danger, fontSize: 14, textAlign: textStart },
    field: { gap: spacing.sm },
    hint: { color: palette.muted, fontSize: 13, textAlign: textStart },
    row: { alignItems: 'center', flexDirection: 'row', gap: spacing.md },
  })
