import { tapOn } from './system.ts'
import { expect, test } from './test.ts'

/** Half an hour off every zone that the phone here may start in: the time always changes. */
const ABROAD = 'Asia/Kolkata'

test('a screen that the app starts with has a way to the tabs', async ({ startAs }) => {
  const phone = await startAs('guest', { openedBy: 'mevra:///settings/about' })
  await phone.see('About the app')
  await phone.press('Back')
  await phone.see('Nearby')
})

test('a link that nobody can read leads home, and not to a second set of tabs', async ({ startAs }) => {
  const phone = await startAs('guest')
  await phone.see('Nearby')
  for (const link of ['mevra://invite/mistyped', 'https://app.example/a/mistyped']) {
    phone.openLink('mevra:///settings/about')
    await phone.see('About the app')
    phone.openLink(link)
    await expect.poll(() => phone.texts()).not.toContain('About the app')
    expect(phone.texts().filter(text => text === 'Chats')).toHaveLength(1)
  }
})

test.describe('after a flight the app starts anew, and opens', () => {
  for (const what of ['the invitation', 'the push']) {
    test(`${what} that has brought it to the front`, async ({ startAs, start, server }) => {
      const phone = await startAs('guest')
      await phone.see('Nearby')
      await phone.pass(1000)
      phone.goTo('background')
      phone.state.timeZone = ABROAD
      if (what === 'the push') {
        const tap = tapOn({ type: 'chat:message', room_id: server.ids.coffee })
        phone.tell('ExpoNotificationsEmitter', 'onDidReceiveNotificationResponse', tap)
      } else {
        phone.state.openedBy = `https://app.example/a/${await server.shareCode('coffee')}`
        phone.openLink(phone.state.openedBy)
      }
      phone.goTo('active')
      await expect.poll(() => phone.asked('expo')).toEqual([['reloadAppAsync', 'Time zone changed']])
      phone.end()

      const next = start(phone.state)
      await next.see(what === 'the push' ? 'Great, see you there' : "You're in ✓")
      expect(Object.keys(next.state.store)).not.toContain('mevra.tapBeforeRestart')
    })
  }
})

test('after a flight whoever is in a chat is left alone until they leave it', async ({ startAs, server }) => {
  const phone = await startAs('guest')
  await phone.see('Nearby')
  phone.openLink(`mevra:///chat/${server.ids.coffee}`)
  await phone.see('Great, see you there')
  phone.goTo('background')
  phone.state.timeZone = ABROAD
  phone.goTo('active')
  await phone.pass(1000)
  expect(phone.asked('expo')).toEqual([])
  phone.back()
  await expect.poll(() => phone.asked('expo')).toEqual([['reloadAppAsync', 'Time zone changed']])
})

test('after a flight nobody sets a time in the old zone', async ({ startAs }) => {
  const phone = await startAs('guest', { openedBy: 'mevra:///create' })
  await phone.see('Right now')
  phone.goTo('background')
  phone.state.timeZone = ABROAD
  phone.goTo('active')
  await expect.poll(() => phone.asked('expo')).toEqual([['reloadAppAsync', 'Time zone changed']])
})
