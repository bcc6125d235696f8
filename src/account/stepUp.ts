import { onSignOut } from '../services/resets'
import { attemptsLeft } from './mfaCode'

export const STEP_UP_RESEND_SECONDS = 30
const LOCKED_SECONDS = 60

/** What every call that waited for a code fails with when the user closes the question: a silent stop. */
export class StepUpCancelled extends Error {
  constructor() {
    super('step_up_cancelled')
    this.name = 'StepUpCancelled'
  }
}

export function isStepUpCancelled(error: unknown): error is StepUpCancelled {
  return error instanceof StepUpCancelled
}

export interface StepUpChallenge {
  id: number
  emailMasked: string | null
}

interface Waiter {
  resume(): void
  fail(error: StepUpCancelled): void
}

let pending: (StepUpChallenge & { waiters: Waiter[] }) | null = null
let lastChallenge = 0
const listeners = new Set<(challenge: StepUpChallenge | null) => void>()
const hosts: number[] = []
let lastHost = 0
/** Rises when an account leaves, so that its parked calls can be told from those of the next one. */
let account = 0

onSignOut(() => {
  account += 1
  if (pending) cancelStepUp(pending.id)
})

function fieldsOf(value: unknown): Record<string, unknown> {
  return Object(value)
}

export function isStepUpRequired(error: unknown): boolean {
  const { status, code } = fieldsOf(error)
  return status === 403 && code === 'step_up_required'
}

export function maskedEmailOf(error: unknown): string | null {
  const email = fieldsOf(fieldsOf(error).body).email_masked
  return typeof email === 'string' && email.trim() ? email : null
}

/**
 * Runs an action that the server may refuse until the user has typed a code from an e-mail, and then runs it
 * once more. It never runs for another account than the one that asked for it.
 */
export async function withStepUp<T>(action: () => Promise<T>): Promise<T> {
  const asked = account
  try {
    return await action()
  } catch (error) {
    if (!isStepUpRequired(error)) throw error
    if (asked !== account) throw new StepUpCancelled()
    await requestStepUp(maskedEmailOf(error))
    return action()
  }
}

/** All who ask while a question is open wait for the one answer. */
export function requestStepUp(emailMasked: string | null = null): Promise<void> {
  return new Promise((resolve, reject) => {
    const waiter = { resume: resolve, fail: reject }
    if (hosts.length === 0) {
      reject(new StepUpCancelled()) // nobody could show the question, and the call would wait for ever
    } else if (pending) {
      pending.waiters.push(waiter)
    } else {
      lastChallenge += 1
      pending = { id: lastChallenge, emailMasked, waiters: [waiter] }
      notify()
    }
  })
}

export function currentStepUp(): StepUpChallenge | null {
  return pending && { id: pending.id, emailMasked: pending.emailMasked }
}

function notify(): void {
  const challenge = currentStepUp()
  for (const listener of [...listeners]) listener(challenge)
}

export function subscribeStepUp(listener: (challenge: StepUpChallenge | null) => void): () => void {
  listeners.add(listener)
  return () => {
    listeners.delete(listener)
  }
}

function settle(id: number, answer: (waiter: Waiter) => void): void {
  if (pending?.id !== id) return // answered already, or an older question
  const { waiters } = pending
  pending = null
  notify()
  waiters.forEach(answer)
}

export function completeStepUp(id: number): void {
  settle(id, waiter => waiter.resume())
}

export function cancelStepUp(id: number): void {
  settle(id, waiter => waiter.fail(new StepUpCancelled()))
}

/** The newest host asks; the others keep still, so each change on the stack is told. */
export function registerStepUpHost(): { id: number; unregister(): void } {
  lastHost += 1
  const id = lastHost
  hosts.push(id)
  notify()
  return {
    id,
    unregister() {
      const place = hosts.indexOf(id)
      if (place >= 0) hosts.splice(place, 1)
      notify()
    },
  }
}

export function isTopStepUpHost(id: number): boolean {
  return hosts.at(-1) === id
}

export type StepUpFailure =
  | { kind: 'invalid'; attemptsLeft: number | null }
  | { kind: 'locked' | 'rate_limited'; retryAfter: number }
  | { kind: 'expired' | 'no_email' | 'other' }

export function stepUpFailure(error: unknown): StepUpFailure {
  const { code, retryAfter } = fieldsOf(error)
  const wait = (otherwise: number) =>
    typeof retryAfter === 'number' && Number.isFinite(retryAfter) && retryAfter > 0
      ? Math.ceil(retryAfter)
      : otherwise
  switch (code) {
    case 'step_up_invalid':
      return { kind: 'invalid', attemptsLeft: attemptsLeft(error) }
    case 'step_up_expired':
      return { kind: 'expired' }
    case 'step_up_locked':
      return { kind: 'locked', retryAfter: wait(LOCKED_SECONDS) }
    case 'rate_limited':
      return { kind: 'rate_limited', retryAfter: wait(STEP_UP_RESEND_SECONDS) }
    case 'no_email_on_file':
      return { kind: 'no_email' }
    default:
      return { kind: 'other' }
  }
}
