import { randomUUID } from 'node:crypto'
import type { Id } from '../../src/services/records/common'
import type { World } from '../world'

export interface Fault {
  // 'POST /intents/*/join', 'GET /health', 'socket chat:send'; `*` stands for an id, '* *' for every call
  on: string
  user?: string
  /** 1 unless told otherwise; 0: until taken back. */
  times?: number
  /** Real time, before the call is handled. Goes together with the rest. */
  delay_ms?: number
  /** No reply. `after`: carried out all the same; `within`: too, but the reply stops half-way and stays open. */
  cut?: 'before' | 'after' | 'within'
  /** In place of the real handling; for a socket event the body is the acknowledgement. */
  reply?: { status: number; body?: unknown; headers?: Record<string, string> }
  /** On top of the real reply. */
  add?: { body?: Record<string, unknown>; headers?: Record<string, string> }
}

/**
 * Whether a call is meant. `route` is the call as it is registered, with `*` for each id; so `GET /intents/*`
 * does not mean `GET /intents/nearby`.
 */
export function isMeant(wanted: string, route: string, actual: string): boolean {
  if (wanted === '* *') return true
  const parts = (text: string) => text.split(/[ /]+/)
  const [want, registered, sent] = [parts(wanted), parts(route), parts(actual)]
  return (
    want.length === sent.length &&
    want.every((part, i) => part === sent[i] || (part === '*' && (i === 0 || registered[i] === '*')))
  )
}

export function createFaults(world: World) {
  const faults = world.keep(new Map<string, Fault & { left: number; userId?: Id }>())
  return {
    add(fault: Fault): string {
      const id = randomUUID()
      const userId = fault.user === undefined ? undefined : world.people.find(fault.user).id
      faults.set(id, { ...fault, userId, left: fault.times || (fault.times === 0 ? Infinity : 1) })
      return id
    },
    remove(id?: string): void {
      if (id === undefined) faults.clear()
      else faults.delete(id)
    },
    /** The fault that this call meets, used up by it. */
    take(route: string, actual: string, user: Id | null): Fault | undefined {
      for (const [id, fault] of faults) {
        if (fault.userId !== undefined && fault.userId !== user) continue
        if (!isMeant(fault.on, route, actual)) continue
        fault.left--
        if (fault.left === 0) faults.delete(id)
        return fault
      }
    },
  }
}

export type Faults = ReturnType<typeof createFaults>
