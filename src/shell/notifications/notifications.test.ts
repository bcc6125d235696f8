import { expect, test } from 'vitest'
import { chatBannerLog } from './banners'
import { noticeKey, showsInForeground } from './notifications'

const ID = '0b5e8a52-6a3c-4a3e-9a58-2f6f1a0c7d11'
const OTHER = '7d0c1f7e-2b1a-4a53-8a7e-5c6b0a9e4f22'

test.each([
  [
    'ids in a fixed order',
    { id: 7, intent_id: 'abc', type: 'intent:updated' },
    'intent:updated|intent_id=abc|id=7',
  ],
  ['without a type', { room_id: 'r1', user_id: null }, 'notice|room_id=r1'],
])('noticeKey: %s', (_, data, key) => {
  expect(noticeKey(data)).toBe(key)
})

test('in the foreground, each piece of news is shown once', () => {
  const shown = (...notices: (object | null)[]) => notices.map(showsInForeground)
  const message = { type: 'chat:message', room_id: ID, message_id: 'm1' }
  chatBannerLog.decide(ID, 'm2', null) // told by the app's own banner
  chatBannerLog.decide(ID, 'm3', ID) // on screen, where the socket brought it
  expect(shown(message, message, { ...message, message_id: 'm2' }, { ...message, message_id: 'm3' })).toEqual(
    [true, false, false, true],
  )
  const request = { type: 'friend:request', user_id: ID }
  expect(shown(request, { ...request, user_id: OTHER })).toEqual([true, false])
  const match = { type: 'wish:matched', intent_id: ID }
  expect(shown(match, match, { ...match, intent_id: OTHER })).toEqual([true, false, true])
  const update = { type: 'intent:updated', intent_id: ID }
  expect(shown(update, update, { ...update, intent_id: OTHER })).toEqual([true, false, true])
  expect(shown({ ...update, local: true }, {}, {}, null)).toEqual([true, true, true, true])
})
