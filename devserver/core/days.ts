import type { Day } from '../../src/services/records/common'

const DAY_MS = 86_400_000

/** The user's day at a moment. */
export function dayOf(moment: number, zone: string): Day {
  return new Intl.DateTimeFormat('en-CA', { timeZone: zone }).format(moment)
}

/** 0 to 23. */
export function hourOf(moment: number, zone: string): number {
  return Number(
    new Intl.DateTimeFormat('en', { hour: 'numeric', hourCycle: 'h23', timeZone: zone }).format(moment),
  )
}

function offsetMs(moment: number, zone: string): number {
  const format = new Intl.DateTimeFormat('sv-SE', { timeZone: zone, dateStyle: 'short', timeStyle: 'medium' })
  return Date.parse(`${format.format(moment).replace(' ', 'T')}Z`) - Math.floor(moment / 1000) * 1000
}

/** The midnight at which the user's day ends, or the day that many days later. */
export function endOfDay(moment: number, zone: string, daysLater = 0): number {
  const midnight = Date.parse(`${dayOf(moment, zone)}T00:00:00Z`) + (daysLater + 1) * DAY_MS
  // summer time may begin or end before it: what counts is the offset that holds there
  return midnight - offsetMs(midnight - offsetMs(midnight, zone), zone)
}
