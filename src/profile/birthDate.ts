import type { BareKey } from '../i18n/i18n'
import type { Day } from '../services/records/common'

/** Where the three wheels stand. */
export interface DialDate {
  year: number
  month: number
  day: number
}

const FIRST_YEAR = 1940
const USUAL_AGE = 40

export const MONTH_SHORT_KEYS = [
  'birthDate.monthsShort.m1',
  'birthDate.monthsShort.m2',
  'birthDate.monthsShort.m3',
  'birthDate.monthsShort.m4',
  'birthDate.monthsShort.m5',
  'birthDate.monthsShort.m6',
  'birthDate.monthsShort.m7',
  'birthDate.monthsShort.m8',
  'birthDate.monthsShort.m9',
  'birthDate.monthsShort.m10',
  'birthDate.monthsShort.m11',
  'birthDate.monthsShort.m12',
] as const satisfies BareKey[]

function isLeapYear(year: number): boolean {
  return (year % 4 === 0 && year % 100 !== 0) || year % 400 === 0
}

export function daysInMonth(year: number, month: number): number {
  if (month === 2) return isLeapYear(year) ? 29 : 28
  return [4, 6, 9, 11].includes(month) ? 30 : 31
}

/** 31 March turned to February is the 28th. */
export function clampDialDate(date: DialDate): DialDate {
  const day = Math.min(Math.max(date.day, 1), daysInMonth(date.year, date.month))
  return { ...date, day }
}

export function dialToIso({ year, month, day }: DialDate): Day {
  const twoDigits = (value: number) => String(value).padStart(2, '0')
  return `${year}-${twoDigits(month)}-${twoDigits(day)}`
}

export function dialFromIso(value: Day | null): DialDate | null {
  const [, year, month, day] = /^(\d{4})-(\d{2})-(\d{2})$/.exec(value ?? '') ?? []
  return year ? { year: Number(year), month: Number(month), day: Number(day) } : null
}

/** Where untouched wheels stand; nobody's birth date by itself. */
export function dialDefault(now: Date): DialDate {
  return { year: now.getFullYear() - USUAL_AGE, month: 1, day: 1 }
}

/** The newest first. */
export function wheelYears(now: Date): number[] {
  const newest = now.getFullYear()
  return Array.from({ length: newest - FIRST_YEAR + 1 }, (_, i) => newest - i)
}

/** In whole years, by the phone's own calendar; null: no date, or one still to come. */
export function ageFromBirthDate(value: Day | null, now: Date): number | null {
  const birth = dialFromIso(value)
  if (!birth) return null
  const year = now.getFullYear()
  // who was born on 29 February has the birthday on 1 March in other years: the date rolls over
  const birthday = new Date(year, birth.month - 1, birth.day)
  const age = year - birth.year - (now < birthday ? 1 : 0)
  return age < 0 ? null : age
}
