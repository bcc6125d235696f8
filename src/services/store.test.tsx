import { expect, test, vi } from 'vitest'
import { numberedRuns } from './numberedRuns'
import { onSignOut, runResets } from './resets'
import { createStore } from './store'

test('a store tells its subscribers of another value only, until they leave', () => {
  const store = createStore<string[]>([])
  const changed = vi.fn()
  const stop = store.subscribe(changed)
  store.subscribe(changed)()
  store.set(store.get())
  expect(changed).not.toHaveBeenCalled()
  store.set(['a'])
  expect(changed).toHaveBeenCalledTimes(1)
  stop()
  store.reset()
  expect(changed).toHaveBeenCalledTimes(1)
  expect(store.get()).toEqual([])
})

test('only the newest run of a load may write', () => {
  const begin = numberedRuns()
  const first = begin()
  const second = begin()
  expect([first(), second()]).toEqual([false, true])
  begin()
  expect(second()).toBe(false)
})

test('a sign-out runs every reset in its order, also after one that throws', () => {
  const ran: string[] = []
  const error = vi.spyOn(console, 'error').mockImplementation(() => undefined)
  onSignOut(() => ran.push('media'), 'mediaCache')
  onSignOut(() => ran.push('no place'))
  onSignOut(() => ran.push('wishes'), 'myWishes')
  onSignOut(() => {
    ran.push('gender')
    throw new Error('no')
  }, 'ownGender')
  runResets()
  expect(ran).toEqual(['gender', 'wishes', 'no place', 'media'])
  expect(error).toHaveBeenCalledOnce()
})
