import { ApiError } from '../services/client'
import { createHostStack } from '../services/hostStack'
import { onSignOut } from '../services/resets'
import { sessionGuard } from '../services/sessionGuard'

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
/** The newest host asks; the others keep still, so each change is told. */
const hosts = createHostStack(notify)
export const registerStepUpHost = hosts.register
export const isTopStepUpHost = hosts.isTop

onSignOut(() => {
  if (pending) cancelStepUp(pending.id)
})

function maskedEmailOf({ body }: ApiError): string | null {
  const { email_masked: email } = Object(body)
  return typeof email === 'string' && email.trim() ? email : null
}

/**
 * Runs an action that the server may refuse until the user has typed a code from an e-mail, and then runs it
 * once more. It never runs for another account than the one that asked for it.
 */
export async function withStepUp<T>(action: () => Promise<T>): Promise<T> {
  const isMine = sessionGuard()
  try {
    return await action()
  } catch (error) {
    const isRefused = error instanceof ApiError && error.status === 403 && error.code === 'step_up_required'
    if (!isRefused) throw error
    if (!isMine()) throw new StepUpCancelled()
    await requestStepUp(maskedEmailOf(error))
    return action()
  }
}

/** All who ask while a question is open wait for the one answer. */
export function requestStepUp(emailMasked: string | null = null): Promise<void> {
  return new Promise((resolve, reject) => {
    const waiter = { resume: resolve, fail: reject }
    if (hosts.isEmpty()) {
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
