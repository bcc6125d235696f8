import { act } from 'react'
import { createRoot } from 'react-dom/client'
import { expect, test, vi } from 'vitest'
import { showError, standingError } from './popups'
import { useGuarded } from './useGuarded'

vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true)

const press = { save: async (_outcome: () => void) => {}, other: async (_outcome: () => void) => {} }
const Form = () => {
  press.save = useGuarded(async (outcome: () => void) => outcome()).run
  press.other = useGuarded(async (outcome: () => void) => outcome()).run
  return null
}

test('a press takes down what the same action failed with, and no other error', async () => {
  await act(async () => createRoot(document.createElement('div')).render(<Form />))
  const succeeds = () => undefined
  const fails = () => void showError('lost')
  await act(() => press.save(fails))
  await act(() => press.other(succeeds))
  expect(standingError()).not.toBeNull()
  await act(() => press.save(fails)) // the same words are news
  expect(standingError()).not.toBeNull()
  await act(() => press.save(succeeds))
  expect(standingError()).toBeNull()
})
