import type { Fault } from './faults.ts'
import type { Language } from './language.ts'
import type { Texts } from './texts.ts'

type Parts = Intl.DateTimeFormatOptions

const WEDNESDAY = new Date(2026, 2, 4, 14, 5)
const CLOCK: Parts = { hour: '2-digit', minute: '2-digit', hourCycle: 'h23' }
const WEEKDAY: Parts = { weekday: 'short', ...CLOCK }

/** Texts into which the app puts more than a time of day: Wed 14:05. */
const DATES: Record<string, Parts> = {
  'nearby.startsAt': WEEKDAY,
  'activitiesTab.offline': WEEKDAY,
  'contactsMatch.limited': WEEKDAY,
  'activityQr.validUntil': WEEKDAY,
  'chatMute.statusUntil': { ...WEEKDAY, hourCycle: undefined },
  'dataExport.pendingBody': WEEKDAY,
  'dataExport.sentBody': WEEKDAY,
  'dataExport.limitedBody': WEEKDAY,
  'reschedule.body': { ...WEEKDAY, weekday: 'long', day: 'numeric', month: 'short' },
  'suspended.until': { day: 'numeric', month: 'long', year: 'numeric', hour: 'numeric', minute: '2-digit' },
}

/** Texts that are put into others. */
const PIECES: Record<string, string[]> = {
  'create.unreachable': ['travel.minutes', 'travel.hoursMinutes'],
  'wishes.matchedBody': ['nearby.distanceM', 'nearby.distanceKm'],
}

/** The word for "at", from a text that always has it before a time of day. */
const AT = /(?<![\p{L}\p{M}])[\p{L}\p{M}]+\.?(?= \{\{time\}\})/u

/** A text can be right, and wrong with its value in it: "until at Wed 14:05", "takes about 25 min.." */
export function filledFaults({ code, accepted }: Language, texts: Texts): Fault[] {
  const at = AT.exec(texts.get('friendsList.seenToday') ?? '')?.[0]
  const beforeValue = at ? new RegExp(`(?<![\\p{L}\\p{M}'])${at.replace('.', '\\.')} \\{\\{`, 'u') : null

  const values = Object.entries(DATES).map(([key, parts]) => ({
    key,
    value: new Intl.DateTimeFormat(code, parts).format(WEDNESDAY),
    isDay: 'weekday' in parts,
  }))
  const pieces = Object.entries(PIECES).flatMap(([key, from]) =>
    from.map(piece => ({ key, value: texts.get(piece) ?? '', isDay: false })),
  )
  return [...values, ...pieces].flatMap(({ key, value, isDay }) => {
    const text = texts.get(key) ?? ''
    const filled = text.replace(/\{\{\w+\}\}/g, value)
    const faults: string[] = []
    if (/\. ?\./.test(filled)) faults.push(`has two full stops in "${filled}"`)
    if (isDay && beforeValue?.test(text)) faults.push(`has "${at}" before a weekday: "${filled}"`)
    return accepted.has(key) ? [] : faults.map(fault => ({ key, fault, style: true }))
  })
}
