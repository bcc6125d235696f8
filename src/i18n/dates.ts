import { currentLanguage } from './i18n'
import { onNewDay } from './today'

const formats = new Map<string, Intl.DateTimeFormat>()
onNewDay(() => formats.clear()) // a format keeps the time zone in which it was made

/** Making a format takes a phone several milliseconds, and lists need the same few again and again. */
function formatFor(parts: Intl.DateTimeFormatOptions): Intl.DateTimeFormat {
  const key = `${currentLanguage()} ${JSON.stringify(parts)}`
  let format = formats.get(key)
  if (!format) {
    format = new Intl.DateTimeFormat(currentLanguage(), parts)
    formats.set(key, format)
  }
  return format
}

/** In the app's language. Empty for a time that can't be read. */
export function dateText(at: Date | number | string, parts: Intl.DateTimeFormatOptions): string {
  const date = new Date(at)
  return Number.isNaN(date.getTime()) ? '' : formatFor(parts).format(date)
}

/** 4 March 2026. */
export function dayText(at: Date | number | string): string {
  return dateText(at, { day: 'numeric', month: 'long', year: 'numeric' })
}

/** The time of day, in every language by 24 hours: 14:05. */
export function timeText(at: Date | number | string): string {
  return dateText(at, { hour: '2-digit', minute: '2-digit', hourCycle: 'h23' })
}

/** The time of day as the language writes it: 02:05 PM, or 14:05. */
export function clockText(at: Date | number | string): string {
  return dateText(at, { hour: '2-digit', minute: '2-digit' })
}

/** Wed 14:05. */
export function weekdayTimeText(at: Date | number | string): string {
  return dateText(at, { weekday: 'short', hour: '2-digit', minute: '2-digit', hourCycle: 'h23' })
}

/** Wed, 3/4, 14:05. */
export function dayAndTimeText(at: Date | number | string): string {
  return dateText(at, {
    weekday: 'short',
    day: 'numeric',
    month: 'numeric',
    hour: '2-digit',
    minute: '2-digit',
    hourCycle: 'h23',
  })
}

const DAY_MS = 24 * 60 * 60_000

/** Calendar days, of which two a year have 23 and 25 hours. */
export function daysBetween(from: Date | number, to: Date | number): number {
  const midnight = (at: Date | number) => new Date(at).setHours(0, 0, 0, 0)
  return Math.round((midnight(to) - midnight(from)) / DAY_MS)
}
