import { expect, test, vi } from 'vitest'
import { messageApi } from '../../services/api'
import { runResets } from '../../services/resets'
import type { RoomSession } from '../session/roomSession'
import type { ChatRow } from '../session/rows'
import { createComposer } from './composerState'

vi.mock('../../platform/log')

const sessionOf = (roomId: string) =>
  ({
    roomId,
    userId: 'me',
    setError: vi.fn(),
    changeRow: vi.fn(),
    sendText: vi.fn(),
  }) as unknown as RoomSession

test('what is half written waits for the user, until it is sent or they sign out', () => {
  const open = (room: string, draft = '') => createComposer(sessionOf(room), draft)
  open('a').write('See you')
  expect(open('b').get().text).toBe('')
  const greeting = open('a', 'Happy birthday!')
  expect(greeting.get().text).toBe('Happy birthday!')
  greeting.submit()
  expect(open('a').get().text).toBe('See you')

  open('c', 'Happy birthday!')
  open('c', 'Happy birthday!').submit() // the same link once more
  expect(open('c').get().text).toBe('')

  const above = open('a') // the same chat twice: it is sent from one of them
  const below = open('a')
  above.submit()
  expect(below.get().text).toBe('')
  below.write('Mine')
  const old = {
    id: 'old',
    sender_id: 'me',
    body: 'Hi',
    deleted_at: null,
    created_at: '2026-01-01T00:00:00.000Z',
  }
  below.edit(old as ChatRow)
  expect(open('a').get()).toMatchObject({ text: 'Mine', editing: null }) // can't be changed any more
  runResets()
  expect(open('a').get().text).toBe('')
})

test('a change that is refused while another message is being changed comes back after that one', async () => {
  const session = sessionOf('edits')
  const composer = createComposer(session, 'a new message')
  const row = (id: string) => ({ id, body: id }) as ChatRow
  let refuse = () => {}
  const refusal = new Promise<never>((_, reject) => {
    refuse = () => reject(new Error('refused'))
  })
  vi.spyOn(messageApi, 'edit').mockReturnValueOnce(refusal).mockResolvedValue({})

  composer.edit(row('first'))
  composer.write('first, changed')
  composer.submit()
  composer.edit(row('second'))
  composer.write('second, changed')
  refuse()
  await vi.waitFor(() => expect(session.setError).toHaveBeenLastCalledWith(expect.any(String)))
  expect(composer.get().text).toBe('second, changed')

  composer.submit()
  expect(composer.get()).toMatchObject({ text: 'first, changed', editing: { row: { id: 'first' } } })
  composer.submit()
  expect(composer.get()).toMatchObject({ text: 'a new message', editing: null })
})
