import { beforeEach, expect, test, vi } from 'vitest'
import { notificationsApi } from '../../services/api'
import { runResets } from '../../services/resets'
import { focusModeValue, hearFocusMode, setFocusMode, toggleFocusMode } from './focusMode'

vi.mock('../../services/api', () => ({ notificationsApi: { get: vi.fn(), update: vi.fn() } }))
const update = vi.mocked(notificationsApi.update)

beforeEach(() => {
  update.mockReset()
  setFocusMode(false)
})

test('the switch shows its new state at once and goes back when the server refuses', async () => {
  update.mockRejectedValue(new Error('no'))
  const saving = toggleFocusMode()
  expect(focusModeValue()).toBe(true)
  expect(await saving).toBe(false)
  expect(focusModeValue()).toBe(false)
})

test("the server's word wins", async () => {
  update.mockResolvedValue({ focus_mode_active: false } as never)
  expect(await toggleFocusMode()).toBe(true)
  expect(focusModeValue()).toBe(false)
})

test('an answer for the last user says nothing about the next', async () => {
  update.mockResolvedValue({ focus_mode_active: true } as never)
  const saving = toggleFocusMode()
  runResets()
  await saving
  expect(focusModeValue()).toBeNull()
  expect(await toggleFocusMode()).toBe(false)
})

test('a failure of the last user is not told to the next', async () => {
  update.mockRejectedValue(new Error('no'))
  const saving = toggleFocusMode()
  runResets()
  expect(await saving).toBe(true)
  expect(focusModeValue()).toBeNull()
})

test('an answer about other settings undoes no change of this one', async () => {
  let answer!: (prefs: { focus_mode_active: boolean }) => void
  update.mockReturnValue(new Promise(resolve => (answer = resolve)) as never)
  const before = hearFocusMode()
  const saving = toggleFocusMode()
  const meanwhile = hearFocusMode()
  before({ focus_mode_active: false })
  meanwhile({ focus_mode_active: false })
  expect(focusModeValue()).toBe(true)
  answer({ focus_mode_active: true })
  await saving
  meanwhile({ focus_mode_active: false })
  expect(focusModeValue()).toBe(true)
  hearFocusMode()({ focus_mode_active: false })
  expect(focusModeValue()).toBe(false)
})
