import { useMemo, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useTranslation } from '../i18n/i18n'
import type { Day } from '../services/records/common'
import { FieldLabel } from '../ui/FieldLabel'
import { tapFeedback } from '../ui/feedback'
import { Text } from '../ui/Text'
import { type Palette, spacing, useThemedStyles } from '../ui/theme'
import { Wheel } from '../ui/Wheel'
import {
  ageFromBirthDate,
  clampDialDate,
  type DialDate,
  daysInMonth,
  dialDefault,
  dialFromIso,
  dialToIso,
  MONTH_SHORT_KEYS,
  wheelYears,
} from './birthDate'

type Ring = keyof DialDate

const RINGS: readonly Ring[] = ['day', 'month', 'year']
const upTo = (last: number) => Array.from({ length: last }, (_, i) => i + 1)
const MONTHS = upTo(12)

export interface WheelBirthDatePickerProps {
  initialIso: Day | null
  /** Null until each wheel has been touched: where they stand at first is nobody's birth date. */
  onChange(value: Day | null): void
  now: Date
}

export function WheelBirthDatePicker({ initialIso, onChange, now }: WheelBirthDatePickerProps) {
  const { t } = useTranslation()
  const styles = useThemedStyles(makeStyles)
  const [dial, setDial] = useState(() => {
    const date = dialFromIso(initialIso)
    return { date: date ?? dialDefault(now), touched: date ? RINGS : [] }
  })
  const latest = useRef(dial) // two wheels may come to rest before a redraw
  const { date, touched } = dial
  const years = useMemo(() => wheelYears(now), [now])
  const dayCount = daysInMonth(date.year, date.month)
  const days = useMemo(() => upTo(dayCount), [dayCount])

  const pick = (ring: Ring) => (value: number) => {
    const before = latest.current
    const next = {
      date: clampDialDate({ ...before.date, [ring]: value }),
      touched: before.touched.includes(ring) ? before.touched : [...before.touched, ring],
    }
    if (RINGS.some(each => next.date[each] !== before.date[each])) tapFeedback()
    latest.current = next
    setDial(next)
    onChange(next.touched.length === RINGS.length ? dialToIso(next.date) : null)
  }
  const wheel = (ring: Ring, values: readonly number[], format: (value: number) => string) => (
    <View style={[styles.column, ring === 'month' && styles.wide]}>
      <Text aria-hidden style={styles.caption}>
        {t(`birthDate.step.${ring}`)}
      </Text>
      <Wheel
        label={t(`birthDate.step.${ring}`)}
        values={values}
        selected={date[ring]}
        format={format}
        onPick={pick(ring)}
        style={[styles.frame, touched.includes(ring) && styles.touched]}
      />
    </View>
  )

  const age = touched.length === RINGS.length ? ageFromBirthDate(dialToIso(date), now) : null
  return (
    <View style={styles.picker}>
      <FieldLabel>{t('birthDate.dialLabel')}</FieldLabel>
      <View style={styles.wheels}>
        {wheel('day', days, String)}
        {wheel('month', MONTHS, month => t(MONTH_SHORT_KEYS[month - 1]!))}
        {wheel('year', years, String)}
      </View>
      <Text aria-live="polite" style={styles.summary}>
        {age === null ? t('birthDate.wheelHint') : t('birthDate.ageSummary', { age })}
      </Text>
    </View>
  )
}

const makeStyles = (palette: Palette) =>
  StyleSheet.create({
    caption: { color: palette.muted, fontSize: 13, textAlign: 'center' },
    column: { flex: 1, gap: spacing.xs },
    frame: { borderColor: palette.border, borderRadius: 14, borderWidth: 1.5 },
    picker: { gap: spacing.sm },
    summary: { color: palette.muted, fontSize: 14, textAlign: 'center' },
    touched: { borderColor: palette.primary },
    wheels: { flexDirection: 'row', gap: spacing.xs },
    wide: { flex: 1.4 },
  })
