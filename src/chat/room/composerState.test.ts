import { setTimeout as pause } from 'node:timers/promises'
import { expect, test, vi } from 'vitest'
import { storage } from '../../platform/storage'
import { messageApi } from '../../services/api'
import { runResets } from '../../services/resets'
import { setAuthSession } from '../../services/tokens'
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
    send: vi.fn(),
  }) as unknown as RoomSession

const open = (room: string, draft = '') => createComposer(sessionOf(room), draft)

const keyOf = (room: string) => `mevra.chatDraft:${room}`
/** What the next run of the app would find. */
async function stored(room: string): Promise<string | null> {
  __platform.set('appState', { state: 'background' })
  __platform.set('appState', { state: 'active' })
  return storage.get(keyOf(room))
}

test('what is half written waits for the user, until it is sent or they sign out', () => {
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

test('a text of the last run is there again, whatever a link brings or somebody begins before it is read', async () => {
  await storage.set(keyOf('birthday'), 'See you')
  const greeting = open('birthday', 'Happy birthday!')
  await pause(0) // the text of the last run is read by now
  greeting.write('Happy birthday, Dan!')
  expect(await stored('birthday')).toBe('See you')
  greeting.submit()
  const own = open('birthday')
  own.write('soon')
  await vi.waitFor(() => expect(own.get().text).toBe('See you\nsoon'))
  expect(await stored('birthday')).toBe('See you\nsoon')
  own.submit()
  expect(await stored('birthday')).toBeNull()

  const first = open('nothing there', 'Happy birthday!')
  await pause(0)
  first.write('Happy birthday, Maya!')
  expect(open('nothing there').get().text).toBe('Happy birthday, Maya!')
  expect(await stored('nothing there')).toBe('Happy birthday, Maya!')
})

test('only the user’s own new text is stored: no change of a message, no secret, nothing after the sign-out', async () => {
  const composer = open('stored')
  composer.write('Mine')
  composer.edit({ id: 'old', body: 'Hi' } as ChatRow)
  composer.write('Hi, changed')
  expect(await stored('stored')).toBe('Mine')
  composer.stopEditing()
  composer.write('Mine, password: hunter2hunter2')
  expect(await stored('stored')).toBeNull()
  composer.write('Mine')
  setAuthSession({ userId: 'next', token: '', refreshToken: null, expiresAt: 0 })
  runResets()
  await storage.remove(keyOf('stored'))
  composer.write('Mine, since the server has refused it')
  expect(await stored('stored')).toBeNull()
})

test('a pasted text that is too long stays whole, and is not sent', () => {
  const session = sessionOf('long')
  const composer = createComposer(session, '')
  composer.write('a'.repeat(1001))
  composer.submit()
  expect(composer.get().text).toHaveLength(1001)
  composer.write('a'.repeat(1000))
  composer.submit()
  expect(session.send).toHaveBeenCalledExactlyOnceWith('a'.repeat(1000))
})

test('an edit that changes nothing sends nothing, also where the text could run either way', () => {
  const put = vi.spyOn(messageApi, 'edit').mockResolvedValue({})
  const composer = createComposer(sessionOf('either'), '')
  composer.edit({ id: 'old', body: 'ok כן' } as ChatRow)
  composer.submit()
  expect(put).not.toHaveBeenCalled()
  put.mockRestore()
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
