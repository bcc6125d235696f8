import { act, useEffect } from 'react'
import { createRoot } from 'react-dom/client'
import { afterEach, expect, test, vi } from 'vitest'
import { friendsApi } from '../../services/api'
import { ApiError } from '../../services/client'
import { runResets } from '../../services/resets'
import { noteBlocked, useBlockedPeople, withoutBlocked } from './blockedPeople'

vi.mock('../../platform/log')
vi.mock('../../ui/useFresh', () => ({
  useFresh: (load: (quietly: boolean) => void) => useEffect(() => load(false), [load]),
}))
let connected = true
vi.mock('../../shell/realtime/realtime', () => ({ useRealtime: () => ({ connected }) }))
vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true)

const list = vi.spyOn(friendsApi, 'blocked')
const listOf = (...ids: string[]) => ({ blocked: ids.map(id => ({ id, display_name: id })) })

let known: string[] | null
function Chat() {
  const people = useBlockedPeople(true)
  known = people && [...people]
  return null
}
async function open() {
  const root = createRoot(document.createElement('div'))
  const draw = () => act(async () => root.render(<Chat />))
  await draw()
  return draw
}

afterEach(() => act(async () => runResets()))

test('whom the user blocks counts at once, also against a list that was asked for before', async () => {
  let arrive = (_: ReturnType<typeof listOf>) => {}
  list.mockReturnValueOnce(
    new Promise(resolve => {
      arrive = resolve
    }),
  )
  await open()
  expect(known).toBeNull()
  noteBlocked('ben')
  list.mockResolvedValueOnce(listOf('ann', 'ben'))
  await act(async () => arrive(listOf('ann')))
  expect(known).toEqual(['ann', 'ben'])
  await act(async () => noteBlocked('cat'))
  expect(known).toEqual(['ann', 'ben', 'cat'])

  list.mockRejectedValueOnce(new ApiError(500, 'server_error'))
  await open()
  expect(known).toEqual(['ann', 'ben', 'cat'])
})

test('a list that failed is asked for again while the line stands, and nobody is read before', async () => {
  vi.useFakeTimers()
  list.mockRejectedValueOnce(new ApiError(500, 'server_error'))
  await open()
  expect(known).toBeNull()
  list.mockResolvedValueOnce(listOf('ann'))
  await act(() => vi.advanceTimersByTimeAsync(1000))
  expect(known).toEqual(['ann'])
  vi.useRealTimers()
})

test('nobody waits for a list that can’t be read, but it is there before the messages that come with the line', async () => {
  connected = false
  list.mockRejectedValueOnce(new ApiError(0, 'network_error'))
  const redraw = await open()
  expect(known).toEqual([])
  let arrive = (_: ReturnType<typeof listOf>) => {}
  list.mockReturnValueOnce(
    new Promise(resolve => {
      arrive = resolve
    }),
  )
  connected = true
  await redraw()
  expect(known).toBeNull()
  await act(async () => arrive(listOf('ann')))
  expect(known).toEqual(['ann'])
})

test('their messages are left out, but not who comes and goes', () => {
  const rows = [
    { sender_id: 'ann' },
    { sender_id: 'ben' },
    { sender_id: 'ben', kind: 'system' as const },
    { sender_id: 'me' },
  ]
  expect(withoutBlocked(rows, new Set(['ben']))).toEqual([rows[0], rows[2], rows[3]])
  expect(withoutBlocked(rows, new Set(['cat']))).toBe(rows)
})
