import { expect, test, vi } from 'vitest'
import { messageApi } from '../../services/api'
import type { RoomSession } from '../session/roomSession'
import type { ChatRow } from '../session/rows'
import { createComposer } from './composerState'

vi.mock('../../platform/log')

test('a change that is refused while another message is being changed comes back after that one', async () => {
  const session = { setError: vi.fn(), changeRow: vi.fn() } as unknown as RoomSession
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
