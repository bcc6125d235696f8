import { expect, test } from './test.ts'

test('a pull brings friend requests of which nobody has told, on both tabs that show them', async ({
  startAs,
  server,
}) => {
  const phone = await startAs('guest')
  for (const [tab, key] of [
    ['Chats', 'Ada'],
    ['Friends', 'Ben'],
  ] as const) {
    await phone.press(tab)
    await phone.see(tab === 'Friends' ? /^My friends/ : 'Active chats')
    await phone.pass(0)
    await server.door('POST /seed', {
      users: [{ key, profile: { display_name: key } }],
      friend_requests: [[key, 'guest']],
    })
    expect(phone.viewTells('AndroidSwipeRefreshLayout', 'topRefresh', {})).toBe(true)
    await phone.see(`${key} wants to add you as a friend`)
  }
})
