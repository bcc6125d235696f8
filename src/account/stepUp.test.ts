import { expect, test, vi } from 'vitest'
import { ApiError } from '../services/client'
import { runResets } from '../services/resets'
import { setAuthSession } from '../services/tokens'
import {
  cancelStepUp,
  completeStepUp,
  currentStepUp,
  isStepUpCancelled,
  registerStepUpHost,
  withStepUp,
} from './stepUp'

const refused = (email?: string) =>
  new ApiError(403, 'step_up_required', undefined, undefined, { email_masked: email })
const outcome = (call: Promise<unknown>) =>
  call.catch(error => (isStepUpCancelled(error) ? 'cancelled' : error))

function once<T>(result: T, email?: string) {
  return vi.fn(async () => result).mockRejectedValueOnce(refused(email))
}

test('one code serves every call that waits, and each runs again in its turn', async () => {
  const host = registerStepUpHost()
  const first = once('first', 'a…@dev.test')
  const second = once('second', 'b…@dev.test')
  const calls = Promise.all([withStepUp(first), withStepUp(second)])
  await vi.waitFor(() => expect(currentStepUp()?.emailMasked).toBe('a…@dev.test'))
  completeStepUp(currentStepUp()!.id)
  expect(await calls).toEqual(['first', 'second'])
  host.unregister()
})

test('closing the question is a silent stop, and a second refusal is an error like any other', async () => {
  const host = registerStepUpHost()
  const closed = once('never')
  const call = outcome(withStepUp(closed))
  await vi.waitFor(() => expect(currentStepUp()).not.toBeNull())
  cancelStepUp(currentStepUp()!.id)
  expect(await call).toBe('cancelled')
  expect(closed).toHaveBeenCalledTimes(1)

  const again = refused()
  const stubborn = outcome(withStepUp(vi.fn().mockRejectedValue(again)))
  await vi.waitFor(() => expect(currentStepUp()).not.toBeNull())
  completeStepUp(currentStepUp()!.id)
  expect(await stubborn).toBe(again)
  host.unregister()
})

test('what one account asked for never runs for the next', async () => {
  setAuthSession({ userId: 'u1', token: 't', refreshToken: null, expiresAt: Infinity })
  const host = registerStepUpHost()
  const parked = once('deleted')
  const waiting = outcome(withStepUp(parked))
  await vi.waitFor(() => expect(currentStepUp()).not.toBeNull())

  let refuse: (error: unknown) => void = () => undefined
  const slow = vi.fn(
    () =>
      new Promise((_, reject) => {
        refuse = reject
      }),
  )
  const onItsWay = outcome(withStepUp(slow))
  setAuthSession(null)
  runResets()
  refuse(refused())
  expect(await Promise.all([waiting, onItsWay])).toEqual(['cancelled', 'cancelled'])
  expect(currentStepUp()).toBeNull()
  expect([parked.mock.calls.length, slow.mock.calls.length]).toEqual([1, 1])
  host.unregister()
})

test('with nobody to show the question, the call stops instead of waiting for ever', async () => {
  expect(await outcome(withStepUp(once('never')))).toBe('cancelled')
})
