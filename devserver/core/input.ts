import type { Day } from '../../src/services/records/common'
import { refuse } from './refusal.ts'

/** Gives the value, or undefined when it is not what the call wants. */
type Check<T> = (value: unknown) => T | undefined
type Optional<T> = Check<T> & { optional: true }
type Shape = Record<string, Check<unknown>>
type OptionalKeys<S> = { [K in keyof S]: S[K] extends { optional: true } ? K : never }[keyof S]
type Read<S extends Shape> = {
  [K in Exclude<keyof S, OptionalKeys<S>>]: Exclude<ReturnType<S[K]>, undefined>
} & {
  [K in OptionalKeys<S>]?: Exclude<ReturnType<S[K]>, undefined>
}

/** Reads what was sent, and refuses it like the real server when something is missing or of another kind. */
export function read<S extends Shape>(from: unknown, shape: S): Read<S> {
  if (typeof from !== 'object' || from === null || Array.isArray(from)) refuse('validation_error')
  const sent = from as Record<string, unknown>
  const result: Record<string, unknown> = {}
  for (const [key, check] of Object.entries(shape)) {
    const value = sent[key]
    if (value === undefined && 'optional' in check) continue
    const good = check(value)
    if (good === undefined) refuse('validation_error', { details: { [key]: 'invalid' } })
    result[key] = good
  }
  return result as Read<S>
}

export function optional<T>(check: Check<T>): Optional<T> {
  return Object.assign((value: unknown) => check(value), { optional: true as const })
}

export function nullable<T>(check: Check<T>): Check<T | null> {
  return value => (value === null ? null : check(value))
}

/** In code points, without the blanks around it. */
export function text(min = 1, max = 1000): Check<string> {
  return value => {
    if (typeof value !== 'string') return undefined
    const trimmed = value.trim()
    const length = [...trimmed].length
    return length >= min && length <= max ? trimmed : undefined
  }
}

export function oneOf<const T extends string>(...values: T[]): Check<T> {
  return value => values.find(other => other === value)
}

export function is<const T extends string | boolean>(wanted: T): Check<T> {
  return value => (value === wanted ? wanted : undefined)
}

export const flag: Check<boolean> = value => (typeof value === 'boolean' ? value : undefined)

export function number(min = -Infinity, max = Infinity): Check<number> {
  return value => (typeof value === 'number' && value >= min && value <= max ? value : undefined)
}

export function whole(min: number, max: number): Check<number> {
  return value => (Number.isInteger(value) ? number(min, max)(value) : undefined)
}

export const lat = number(-90, 90)
export const lng = number(-180, 180)

export const id: Check<string> = value =>
  typeof value === 'string' && /^[0-9a-f-]{36}$/.test(value) ? value : undefined

export const moment: Check<string> = value =>
  typeof value === 'string' && /^\d{4}-\d\d-\d\dT[\d:.]+Z$/.test(value) && !Number.isNaN(Date.parse(value))
    ? new Date(value).toISOString()
    : undefined

export const day: Check<Day> = value => {
  if (typeof value !== 'string' || !/^\d{4}-\d\d-\d\d$/.test(value)) return undefined
  const date = new Date(`${value}T00:00:00Z`)
  return !Number.isNaN(date.getTime()) && date.toISOString().startsWith(value) ? value : undefined
}

export function list<T>(check: Check<T>, max = 1000): Check<T[]> {
  return value => {
    if (!Array.isArray(value) || value.length > max) return undefined
    const good = value.map(check)
    return good.includes(undefined) ? undefined : (good as T[])
  }
}

export function record<S extends Shape>(shape: S): Check<Read<S>> {
  return value => (typeof value === 'object' && value !== null ? read(value, shape) : undefined)
}

/** Numbers of a query arrive as text. */
export function queryNumber(min: number, max: number): Check<number> {
  return value => (typeof value === 'string' && value !== '' ? number(min, max)(Number(value)) : undefined)
}
