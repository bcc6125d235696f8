import { currentLanguage } from './i18n'

const formats = new Map<string, Intl.DateTimeFormat>()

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
