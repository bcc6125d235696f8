import { expect, test } from './test.ts'

test('the header of a chat opens its windows, and Back closes them', async ({ startAs, server }) => {
  const phone = await startAs('guest', { openedBy: `mevra:///chat/${server.ids.coffee}` })
  for (const [button, window] of [
    ['Mute this chat', 'Notifications from this chat are on.'],
    ['Set how long messages are kept', "Only the group's organizer can change this."],
    ['Delete chat', 'Delete for me'],
    ['Coffee', 'Group members · 2'],
  ] as const) {
    await phone.press(button)
    await phone.see(window)
    phone.back()
    await expect.poll(() => phone.shows(window)).toBe(false)
  }
  await phone.press('Leave')
  await phone.see('Leave the group?')
})

test('who goes from chat to chat has each of them open once, with what is half written', async ({
  startAs,
  server,
}) => {
  const { token } = await server.signIn('guest')
  const { body } = await server.call('POST /dms', { friend_id: server.ids.host }, token)
  const phone = await startAs('guest')
  await phone.see('Nearby')
  const open = async (room: string, text: string | RegExp) => {
    phone.openLink(`mevra:///chat/${room}`)
    await phone.see(text)
  }
  for (const _ of ['first', 'second']) {
    await open(server.ids.coffee!, 'Great, see you there')
    await open(body.room_id, /^No messages yet\. /)
  }
  await open(`${server.ids.coffee}?draft=Hello`, 'Great, see you there')
  expect(phone.texts().filter(text => text === 'Great, see you there')).toHaveLength(1)
  await phone.press('Send')
  await phone.see('Hello')

  phone.openLink('mevra:///settings/ideas') // what is typed there must not go with its screen
  await phone.see('Your idea')
  await open(server.ids.coffee!, 'Coffee')
  await expect.poll(() => phone.texts().filter(text => text === 'Hello')).toHaveLength(2)
  phone.back()
  await expect.poll(() => phone.texts().filter(text => text === 'Hello')).toHaveLength(1)
  expect(phone.shows('Your idea')).toBe(true)

  phone.back()
  phone.back()
  await expect.poll(() => phone.shows('Write a message…')).toBe(false)
})
