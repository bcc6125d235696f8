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
