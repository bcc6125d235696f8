import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useTranslation } from '../i18n/i18n'
import type { Day } from '../services/records/common'
import { Button } from '../ui/Button'
import { FieldLabel } from '../ui/FieldLabel'
import { Text } from '../ui/Text'
import { TextButton } from '../ui/TextButton'
import { type Palette, spacing, textStart, useThemedStyles } from '../ui/theme'
import { ageFromBirthDate, dialFromIso, MONTH_SHORT_KEYS } from './birthDate'
import { WheelBirthDatePicker } from './WheelBirthDatePicker'

export interface BirthDateSectionProps {
  value: Day | null
  onChange(value: Day | null): void
  /** The clock of the screen, read once: an age must not change under the user's eyes. */
  now: Date
  locked?: boolean
}

/** The date of birth: wheels to set it, or what they were set to. */
export function BirthDateSection({ value, onChange, now, locked = false }: BirthDateSectionProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const [wheelsOpen, setWheelsOpen] = useState(value === null)
  const date = dialFromIso(value)

  if (wheelsOpen || !date) {
    return (
      <View style={styles.section}>
        <WheelBirthDatePicker initialIso={value} onChange={onChange} now={now} />
        {date ? (
          <Button variant="secondary" label={t('birthDate.done')} onPress={() => setWheelsOpen(false)} />
        ) : null}
      </View>
    )
  }
  const age = ageFromBirthDate(value, now)
  return (
    <View style={styles.summary}>
      <View style={styles.texts}>
        <FieldLabel>{t('birthDate.dialLabel')}</FieldLabel>
        {age === null ? null : <Text style={styles.age}>{t('birthDate.ageSummary', { age })}</Text>}
        <Text style={styles.date}>
          {[date.day, t(MONTH_SHORT_KEYS[date.month - 1]!), date.year].join(' · ')}
        </Text>
      </View>
      {locked ? null : (
        <TextButton
          label={t('birthDate.edit')}
          accessibilityLabel={t('birthDate.editA11y')}
          onPress={() => setWheelsOpen(true)}
        />
      )}
    </View>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    age: { color: palette.text, fontSize: 22, fontWeight: '700', textAlign: textStart },
    date: { color: palette.text, fontSize: 15, textAlign: textStart },
    section: { gap: spacing.sm },
    summary: { alignItems: 'center', flexDirection: 'row', gap: spacing.md },
    texts: { flex: 1, gap: 2 },
  })
