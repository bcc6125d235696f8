import { expect, test } from './test.ts'

test('what comes into the open chat is read aloud, and a double tap opens what one can do with it', async ({
  startAs,
  server,
}) => {
  const phone = await startAs('guest', { openedBy: `mevra:///chat/${server.ids.coffee}` })
  await phone.press('Great, see you there')
  await phone.see('Delete for me')
  const payload = { room_id: server.ids.coffee, message_id: 'm1', sender_name: 'Noa', body: 'I am here' }
  await server.door('POST /events', { to: 'guest', event: 'chat:notify', payload })
  await expect
    .poll(() => phone.asked('AccessibilityInfo'))
    .toContainEqual(['announceForAccessibility', 'Noa: I am here'])
})

test('a day is told and can be changed without a swipe, and is not read aloud before it changes', async ({
  startAs,
}) => {
  const phone = await startAs('guest')
  expect(await phone.propsOf('When?')).toMatchObject({ accessibilityLiveRegion: 'none' })
  expect(await phone.turn('When?', 'increment')).toBe('Tomorrow')
  expect(await phone.propsOf('When?')).toMatchObject({ accessibilityLiveRegion: 'polite' })
  expect(await phone.turn('When?', 'decrement')).toBe('Today')
})

test('an hour that was changed is read aloud', async ({ startAs }) => {
  const phone = await startAs('guest', { openedBy: 'mevra:///settings/notifications' })
  await phone.press('Daily focus hours')
  expect(await phone.propsOf(/^From: /)).toMatchObject({ accessibilityLiveRegion: 'none' })
  await phone.turn(/^From: /, 'increment')
  expect(await phone.propsOf(/^From: /)).toMatchObject({ accessibilityLiveRegion: 'polite' })
})

test('what one dictates is not read into the microphone', async ({ startAs }) => {
  const phone = await startAs('guest', { openedBy: 'mevra:///settings/ideas' })
  await phone.press('Dictate')
  await expect.poll(() => phone.asked('ExpoSpeechRecognition').flat()).toContain('start')
  phone.tell('ExpoSpeechRecognition', 'start')
  const results = [{ transcript: 'Show the way', confidence: 0, segments: [] }]
  phone.tell('ExpoSpeechRecognition', 'result', { results, isFinal: false })
  await phone.see('Show the way')
  expect(phone.live()).toEqual([])
})

test('Nearby says in a sentence that a day is empty, and nothing of what others open farther away', async ({
  startAs,
  server,
}) => {
  await server.door('POST /reset', { seed: { users: [{ key: 'guest' }, { key: 'host' }] } })
  const here = { lat: 32.08, lng: 34.78 } // as the phone finds it
  const open = (name: string, lat: number) => {
    const draft = { ...here, destination: { ...here, name, lat } }
    return server.door('POST /seed', { activities: [{ key: name, host: 'host', draft }] })
  }
  await open('The corner', 32.086)
  const phone = await startAs('guest')
  await phone.see(/Up to 700 m \(the farthest activity\)/)
  await open('The park', 32.088)
  await expect(async () => {
    await server.door('POST /events', { to: 'guest', event: 'nearby:changed', payload: here }) // once it listens
    await phone.see(/Up to 900 m \(the farthest activity\)/, 1000)
  }).toPass()
  expect(phone.live()).toEqual([])

  await phone.turn('When?', 'increment')
  await phone.see('Refresh')
  expect(phone.live()).toContain('No activities around you right now')
  expect(phone.live().join()).not.toContain('Refresh')
})

test('what is wrong with a field is read aloud as soon as it stands there', async ({ start }) => {
  const phone = start()
  await phone.press('Get started')
  await phone.press('Sign in with email')
  await phone.type('Email address', 'guest@dev')
  phone.viewTells('AndroidTextInput', 'topBlur', {})
  expect(await phone.propsOf('Enter a valid email address')).toMatchObject({
    accessibilityLiveRegion: 'polite',
  })
})

test('a title beside an icon is a heading', async ({ startAs }) => {
  const phone = await startAs('guest', { openedBy: 'mevra:///settings/ideas' })
  expect(await phone.propsOf('Have an idea for Mevrando?')).toMatchObject({ role: 'heading' })
})

test('a window that only an answer closes has no stop without a name', async ({ start }) => {
  const phone = start()
  await phone.press('Get started')
  await phone.see('Before you continue')
  expect(phone.nameless()).toBe(0)
})

test('news at the top of the screen is read aloud, but not while the app is behind', async ({
  startAs,
  server,
}) => {
  const phone = await startAs('guest')
  await phone.see('Nearby')
  const said = () => phone.asked('AccessibilityInfo').filter(([call]) => call === 'announceForAccessibility')
  const write = (body: string) => {
    const payload = { room_id: server.ids.coffee, message_id: body, sender_name: 'Noa', body }
    return server.door('POST /events', { to: 'guest', event: 'chat:notify', payload })
  }
  const first = ['announceForAccessibility', 'Noa: first']
  await expect(async () => {
    await write('first') // once it listens
    expect(said()).toEqual([first])
  }).toPass()
  phone.goTo('background')
  await write('second')
  await phone.see('Noa: second')
  phone.goTo('active')
  await write('third')
  await phone.see('Noa: third')
  expect(said()).toEqual([first, ['announceForAccessibility', 'Noa: third']])
})

test('a double tap takes the day, month or year that a wheel shows', async ({ startAs, server }) => {
  await server.door('PATCH /users/guest', { profile: { birth_date: null } })
  const phone = await startAs('guest', { openedBy: 'mevra:///profile-edit' })
  for (const wheel of ['Day', 'Month', 'Year']) await phone.turn(wheel, 'activate')
  await phone.see(/^Age: /)
})

test('a text that is refused is not only red', async ({ startAs, server }) => {
  const phone = await startAs('guest', { openedBy: `mevra:///chat/${server.ids.coffee}` })
  await phone.see('Great, see you there')
  const body = { ok: false, error: 'content_rejected' }
  await server.fault({ on: 'socket chat:send', reply: { status: 200, body } })
  await phone.type('Write a message…', 'Something rude')
  await phone.press('Send')
  await expect
    .poll(() => phone.asked('AccessibilityInfo'))
    .toContainEqual(['announceForAccessibility', "This message can't be sent"])
})

test('a request for a friendship is heard to go out, as its button is gone', async ({ startAs, server }) => {
  const phone = await startAs('guest', { openedBy: `mevra:///activity/${server.ids.games}` })
  await phone.press("Maya's card")
  await phone.press('Add friend')
  await expect
    .poll(() => phone.asked('AccessibilityInfo'))
    .toContainEqual(['announceForAccessibility', 'Request sent'])
})

test('who lets somebody in hears whom, and that it worked', async ({ startAs, server }) => {
  const users = [{ key: 'ann', profile: { display_name: 'Ann' } }]
  const pending = ['stranger', 'ann']
  await server.door('POST /seed', {
    users,
    activities: [{ key: 'walk', host: 'host', start_minutes: 200, pending }],
  })
  const phone = await startAs('host', { openedBy: 'mevra:///activities' })
  await phone.press('Accept: Maya wants to join')
  await expect
    .poll(() => phone.asked('AccessibilityInfo'))
    .toContainEqual(['announceForAccessibility', 'Maya joined the activity'])
  await phone.press('Not interested: Ann wants to join')
  await expect
    .poll(() => phone.asked('AccessibilityInfo'))
    .toContainEqual(['announceForAccessibility', 'Request declined'])
})

test('a host who is about to leave hears what becomes of the activity', async ({ startAs }) => {
  const phone = await startAs('host', { openedBy: 'mevra:///activities' })
  await phone.press('Actions for Coffee')
  await phone.press('Leave activity')
  const warning = /^Leave activity: tap again to confirm\. Leave this activity\? .* it will be cancelled\.$/
  await expect
    .poll(() => phone.asked('AccessibilityInfo'))
    .toContainEqual(['announceForAccessibility', expect.stringMatching(warning)])
})
