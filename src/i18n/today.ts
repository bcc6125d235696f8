import { timeZone } from '../platform/locale'
import { zoneOffsetMinutes } from '../services/log'
import { createStore } from '../services/store'

/** In which the app was started. */
const firstZone = timeZone()
const look = () => `${new Date().toDateString()} ${timeZone()}`

/** The day and the time zone that the texts on screen are written for. */
const today = createStore(look())

export const onNewDay = today.subscribe
export const shownDay = today.get

/** Whoever draws days or times draws them again if another day or zone has begun. Answers whether one has. */
export function lookAtDay(): boolean {
  const before = today.get()
  today.set(look())
  return today.get() !== before
}

/** From now on; a clock that is changed, or a night with another length, must not go unnoticed for long. */
export function untilMidnight(now: Date, mostMs: number): number {
  return Math.min(new Date(now).setHours(24, 0, 0, 0) - now.getTime(), mostMs)
}

/** A phone's engine goes on counting in the time zone in which the app was started, while its formats take the new one. */
export function countsInOldZone(): boolean {
  const zone = timeZone()
  if (zone === null || zone === firstZone) return false
  const now = Date.now()
  return zoneOffsetMinutes(zone, now) !== -new Date(now).getTimezoneOffset()
}
