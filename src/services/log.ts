import { type Priority, writeLog } from '../platform/log'
import { buildSettings } from './buildSettings'

export const LOG_LEVELS = ['fatal', 'error', 'warn', 'info', 'trace'] as const
export type LogLevel = (typeof LOG_LEVELS)[number]

type Write = (message: string, extra?: object) => void
export type Logger = Record<LogLevel, Write> & { enabled(level: LogLevel): boolean }

/** Every log runs on this clock, so that lines from phones abroad can be laid beside the server's. */
export const LOG_TIMEZONE = 'Asia/Jerusalem'

const PRIORITIES: Record<LogLevel, Priority> = {
  fatal: 'error',
  error: 'error',
  warn: 'warn',
  info: 'info',
  trace: 'info',
}

export function parseLogLevel(text: string | undefined, fallback: LogLevel): LogLevel {
  const wanted = text?.trim().toLowerCase() ?? ''
  if (['debug', 'verbose', 'all'].includes(wanted)) return 'trace'
  if (/^[1-5]$/.test(wanted)) return LOG_LEVELS[Number(wanted) - 1]!
  return LOG_LEVELS.find(level => level === wanted) ?? fallback
}

export const logLevel = parseLogLevel(buildSettings.logLevel, 'warn')

export function shouldLog(active: LogLevel, level: LogLevel): boolean {
  return LOG_LEVELS.indexOf(level) <= LOG_LEVELS.indexOf(active)
}

/** The level at which a server's reply is logged; status 0 stands for no reply. */
export function responseLogLevel(status: number): LogLevel {
  if (status === 0 || status >= 500) return 'error'
  return status >= 400 ? 'warn' : 'info'
}

export function log(tag: string): Logger {
  const at =
    (level: LogLevel): Write =>
    (message, extra) => {
      if (!shouldLog(logLevel, level)) return
      const line = `[${logClock(Date.now())}] ${level.toUpperCase().padEnd(5)} [${tag}] ${message}`
      try {
        if (extra && Object.keys(extra).length > 0) writeLog(PRIORITIES[level], line, extra)
        else writeLog(PRIORITIES[level], line)
      } catch {
        // a line that can't be written must not stop what it tells of
      }
    }
  return {
    fatal: at('fatal'),
    error: at('error'),
    warn: at('warn'),
    info: at('info'),
    trace: at('trace'),
    enabled: level => shouldLog(logLevel, level),
  }
}

/** Making one is slow on the phone, and every line of the log needs it. */
const wallClocks = new Map<string, Intl.DateTimeFormat>()

function wallClock(zone: string): Intl.DateTimeFormat {
  let format = wallClocks.get(zone)
  if (!format) {
    format = new Intl.DateTimeFormat('en-US-u-ca-gregory-nu-latn', {
      timeZone: zone,
      hourCycle: 'h23',
      year: 'numeric',
      month: 'numeric',
      day: 'numeric',
      hour: 'numeric',
      minute: 'numeric',
      second: 'numeric',
    })
    wallClocks.set(zone, format)
  }
  return format
}

/** Minutes east of UTC at that instant; throws for a zone that the phone does not know. */
export function zoneOffsetMinutes(zone: string, time: number): number {
  const parts = new Map(
    wallClock(zone)
      .formatToParts(time)
      .map(part => [part.type, Number(part.value)]),
  )
  const part = (type: Intl.DateTimeFormatPartTypes) => parts.get(type) ?? 0
  const shown = Date.UTC(
    part('year'),
    part('month') - 1,
    part('day'),
    part('hour') % 24, // some phones write midnight as 24
    part('minute'),
    part('second'),
  )
  return Math.round((shown - Math.floor(time / 1000) * 1000) / 60_000)
}

const two = (value: number) => String(value).padStart(2, '0')

/** HH:MM:SS.mmm and the zone's offset. */
export function logClock(time: number, zone = LOG_TIMEZONE): string {
  try {
    const offset = zoneOffsetMinutes(zone, time)
    const clock = new Date(time + offset * 60_000).toISOString().slice(11, 23)
    const distance = Math.abs(offset)
    return `${clock}${offset < 0 ? '-' : '+'}${two(Math.floor(distance / 60))}:${two(distance % 60)}`
  } catch {
    return new Date(time).toISOString().slice(11)
  }
}

/** How far a zone is from the log's clock: '0h', '-7h', '+3:30h'; null for no or an unknown zone. */
export function offsetFromIsrael(zone: string | null, time: number): string | null {
  if (!zone) return null
  try {
    const difference = zoneOffsetMinutes(zone, time) - zoneOffsetMinutes(LOG_TIMEZONE, time)
    if (difference === 0) return '0h'
    const distance = Math.abs(difference)
    const minutes = distance % 60 ? `:${two(distance % 60)}` : ''
    return `${difference < 0 ? '-' : '+'}${Math.floor(distance / 60)}${minutes}h`
  } catch {
    return null
  }
}
