import type { Page } from '@playwright/test'
import { io } from 'socket.io-client'
import { plainPng } from '../devserver/core/picture.ts'
import { expect, held, type Server, sleepAndWake, test } from './test.ts'

const field = (page: Page) => page.getByLabel('Write a message…')
const messages = (page: Page) => page.getByTestId('messages')
const status = (page: Page, name: string) => page.getByRole('img', { name, exact: true })

/** Nothing goes out while there is no connection: the text then stays in the field. */
async function write(page: Page, text: string): Promise<void> {
  await field(page).fill(text)
  await expect(async () => {
    await field(page).press('Enter')
    await expect(field(page)).not.toHaveValue(text, { timeout: 500 })
  }).toPass()
}

async function openMenu(page: Page, text: string): Promise<void> {
  await messages(page).getByText(text).click(held)
}

const keptTexts = (page: Page) =>
  page.evaluate(() => Object.keys(localStorage).filter(key => key.includes('chatOutbox')))

/** What the server has of a room, oldest first. */
async function stored(server: Server, room: string, user = 'host'): Promise<string[]> {
  const { token } = await server.signIn(user)
  const texts: string[] = []
  for (let before = ''; ; ) {
    const { body } = await server.call(`GET /chats/${room}/messages${before}`, undefined, token)
    texts.unshift(...body.messages.map((message: { body: string }) => message.body))
    if (body.messages.length < 50) return texts
    before = `?before=${encodeURIComponent(body.messages[0].created_at)}`
  }
}

test('a hello is sent, received, read, answered with a heart, changed and taken back', async ({
  openAs,
  openBeside,
  server,
}) => {
  const chat = `/chat/${server.ids.coffee}`
  const host = await openAs('host', chat)
  await write(host, 'Hello')
  await expect(field(host)).toBeFocused()
  await expect(status(host, 'Sent').last()).toBeVisible()

  const guest = await openBeside('guest', chat)
  await expect(messages(guest).getByText('Hello')).toBeVisible()
  await expect(status(host, 'Read')).toHaveCount(3)

  await messages(guest).locator('[tabindex="0"]', { hasText: 'Hello' }).press('Enter') // no key can be held
  await guest.getByRole('checkbox', { name: 'React with ❤️' }).press('Enter')
  await host.getByRole('checkbox', { name: '❤️, 1.' }).click()
  await expect(guest.getByRole('checkbox', { name: '❤️, 2.' })).toBeChecked()

  await field(host).fill('something else')
  await openMenu(host, 'Hello')
  await host.getByRole('button', { name: 'Edit' }).click()
  await expect(field(host)).toHaveValue('Hello')
  await expect(field(host)).toBeFocused()
  await server.fault({ on: 'PUT /messages/*', reply: { status: 403, body: { error: 'edit_window_closed' } } })
  await field(host).fill('Hello there')
  await field(host).press('Enter')
  await expect(host.getByRole('alert')).toBeVisible()
  await expect(field(host)).toHaveValue('Hello there') // refused, and still there
  await field(host).press('Enter')
  await expect(messages(guest).getByText('Hello there')).toBeVisible()
  await expect(guest.getByText('edited')).toBeVisible()
  await expect(field(host)).toHaveValue('something else')

  await openMenu(host, 'Hello there')
  await host.getByRole('button', { name: 'Delete for everyone' }).click()
  await expect(messages(guest).getByText('This message was deleted')).toBeVisible()
  await expect(guest.getByRole('checkbox')).toHaveCount(0)
})

for (const [what, cut] of [
  ['the answer got lost', 'after'],
  ['the text itself got lost', 'before'],
] as const) {
  test(`${what} and the app was ended: the text stands there once, on both sides`, async ({
    openAs,
    openBeside,
    server,
  }) => {
    const chat = `/chat/${server.ids.coffee}`
    const host = await openAs('host', chat)
    await server.fault({ on: 'socket chat:send', cut })
    await write(host, 'I am late')
    await expect.poll(async () => (await server.calls('?path=chat:send')).length).toBe(1)
    await server.fault({ on: 'socket chat:join', delay_ms: 1000 })
    await host.reload()
    await expect.poll(async () => (await server.calls('?path=chat:join')).length).toBe(2)
    await expect(field(host)).toBeVisible()
    await expect(host.getByText('Tap to retry')).toHaveCount(0) // nobody knows yet
    await expect(status(host, 'Sent')).toHaveCount(3)
    await expect(messages(host).getByText('I am late')).toHaveCount(1)
    await expect.poll(() => keptTexts(host)).toEqual([])
    const guest = await openBeside('guest', chat)
    await expect(messages(guest).getByText('I am late')).toHaveCount(1)
  })
}

test('130 messages in Hebrew while the line breaks again and again', async ({ openAs, server }) => {
  test.setTimeout(90_000)
  const room = server.ids.coffee!
  const before = await stored(server, room)
  const host = await openAs('host', `/chat/${room}`)
  await expect(messages(host)).toBeVisible()
  const { token } = await server.signIn('guest')
  const guest = io(server.url, { auth: { token }, transports: ['websocket'], forceNew: true })
  const texts = (name: string, count: number) => Array.from({ length: count }, (_, n) => `${name} ${n + 1}`)
  const [theirs, own] = [texts('הודעה', 110), texts('תשובה', 20)]
  for (const [n, text] of theirs.entries()) {
    await guest.emitWithAck('chat:send', { room_id: room, body: text, client_id: text })
    if (n % 40 === 20) await server.door('POST /sockets/close', { user: 'host', lost: true })
    if (own[n]) await write(host, own[n])
  }
  guest.disconnect()
  await expect.poll(async () => (await stored(server, room)).length).toBe(before.length + 130)
  expect((await stored(server, room)).sort()).toEqual([...before, ...theirs, ...own].sort())

  await expect(messages(host).getByText('הודעה 110', { exact: true })).toBeInViewport()
  await messages(host).hover()
  await expect(async () => {
    await host.mouse.wheel(0, -3000)
    await expect(messages(host).getByText(before[0]!)).toBeInViewport({ timeout: 300 })
  }).toPass()
})

test('what one reads stays in place when a message comes, and one’s own is seen at once', async ({
  openAs,
  openBeside,
  server,
}) => {
  const { ids } = await server.door('POST /seed', {
    activities: [{ key: 'walk', host: 'guest', members: ['host'] }],
    chats: [{ room: 'walk', messages: 120 }],
  })
  const host = await openAs('host', `/chat/${ids.walk}`)
  const guest = await openBeside('guest', `/chat/${ids.walk}`)
  const old = messages(host).getByText('Message 80', { exact: true })
  await host.mouse.move(40, 300) // beside them
  await expect(async () => {
    await host.mouse.wheel(0, -300)
    await expect(old).toBeInViewport({ timeout: 300 })
  }).toPass()
  await host.waitForTimeout(500) // until the wheel has come to rest
  const before = await old.boundingBox()
  for (const text of ['One', 'Two', 'Three']) await write(guest, text)
  await expect(status(guest, 'Read').last()).toBeVisible()
  const isInPlace = async () => Math.abs((await old.boundingBox())!.y - before!.y) < 3
  expect(await isInPlace()).toBe(true)
  const joins = async () => (await server.calls('?path=chat:join')).length
  const joined = await joins()
  await server.door('POST /sockets/close', { user: 'host', lost: true })
  await expect.poll(joins).toBe(joined + 1)
  await write(guest, 'Four')
  await expect(status(guest, 'Read').last()).toBeVisible()
  expect(await isInPlace()).toBe(true)
  await write(host, 'Mine')
  await expect(messages(host).getByText('Mine')).toBeInViewport()
})

test('nobody reads what is said in a chat that is behind another screen, or in a hidden app', async ({
  openAs,
  openBeside,
  server,
}) => {
  const { ids } = await server.door('POST /seed', {
    activities: [{ key: 'walk', host: 'guest', members: ['host'], draft: { activity_type: 'walk' } }],
  })
  const host = await openAs('host', `/chat/${server.ids.coffee}`)
  const guest = await openBeside('guest', `/chat/${server.ids.coffee}`)
  await expect(messages(host)).toBeVisible()

  const goTo = (state: 'active' | 'background') =>
    host.evaluate(next => __platform.set('appState', { state: next }), state)
  await goTo('background')
  await write(guest, 'Are you there?')
  await expect(status(guest, 'Delivered')).toBeVisible()
  await goTo('active')
  await expect(status(guest, 'Delivered')).toHaveCount(0)

  await field(host).fill('Half a sentence')
  const tap = { id: 'push', data: { type: 'chat:message', room_id: ids.walk } }
  await host.evaluate(data => __platform.emit('notifications', 'tap', data), tap)
  await expect(host).toHaveURL(`/chat/${ids.walk}`)
  await write(guest, 'And now?')
  await expect(status(guest, 'Delivered')).toBeVisible()
  await host.goBack()
  await expect(field(host)).toHaveValue('Half a sentence')
  await expect(status(guest, 'Delivered')).toHaveCount(0)
  await write(guest, 'Welcome back')
  await expect(messages(host).getByText('Welcome back')).toBeVisible()
})

test('without a connection a chat shows what it can read, and never that there is nothing', async ({
  openAs,
  server,
}) => {
  await server.door('POST /sockets/refuse', { message: 'not now', user: 'host' })
  await server.fault({ on: 'GET /chats/*/messages', reply: { status: 500 } })
  const page = await openAs('host', `/chat/${server.ids.coffee}`)
  const again = page.getByRole('button', { name: 'Try again' })
  await expect(again).toBeVisible()
  await expect(page.getByText('No messages yet')).toHaveCount(0)
  await again.click()
  await expect(messages(page).getByText('Great, see you there')).toBeVisible()
  await expect(page.getByText('No connection. Unsent messages')).toBeVisible()
  await expect(page.getByRole('button', { name: 'Record a voice message' })).toBeDisabled()

  await page.evaluate(() => __platform.set('network', { type: 'CELLULAR' }))
  await expect(page.getByText('No connection. Unsent messages')).toHaveCount(0)
  await write(page, 'Here I am')
  await expect(status(page, 'Sent')).toHaveCount(3)
})

test('a photo whose answer got lost is not offered again once it is deleted', async ({ openAs, server }) => {
  const page = await openAs('host', `/chat/${server.ids.coffee}`)
  await server.fault({ on: 'POST /chats/*/media', cut: 'after' })
  await page.getByRole('button', { name: 'Take a photo or video' }).click()
  await page.getByRole('button', { name: 'Gallery' }).click()
  const chooser = page.waitForEvent('filechooser')
  await page.getByRole('button', { name: 'All photos' }).first().click()
  const buffer = plainPng(600, 400, [60, 160, 190])
  await (await chooser).setFiles({ name: 'beach.png', mimeType: 'image/png', buffer })
  await expect(status(page, 'Sent')).toHaveCount(3)
  await expect(page.getByRole('dialog')).toHaveCount(0) // it fades over the chat
  const photo = messages(page).getByRole('button', { name: 'Photo', exact: true })
  await photo.click(held)
  await page.getByRole('button', { name: 'Delete for everyone' }).click()
  await expect(messages(page).getByText('This message was deleted')).toBeVisible()
  await expect(photo).toHaveCount(0)
  await expect(page.getByText('Tap to retry')).toHaveCount(0)
})

test('a chat that the server refused for a moment is heard again', async ({ openAs, openBeside, server }) => {
  const host = await openAs('host', `/chat/${server.ids.coffee}`)
  const guest = await openBeside('guest', `/chat/${server.ids.coffee}`)
  await expect(messages(host)).toBeVisible()
  const busy = { status: 200, body: { ok: false, error: 'service_busy' } }
  await server.fault({ on: 'socket chat:join', user: 'host', times: 2, reply: busy })
  await server.door('POST /sockets/close', { user: 'host', lost: true })
  await write(guest, 'Can you hear me?')
  await expect(messages(host).getByText('Can you hear me?')).toBeVisible()
  await write(guest, 'And now?')
  await expect(messages(host).getByText('And now?')).toBeVisible()
})

test('a slow server hides neither what one writes at once, nor for long what is said in a group', async ({
  openAs,
  server,
}) => {
  await server.fault({ on: 'socket chat:join', delay_ms: 5000 })
  await server.fault({ on: 'GET /friends/blocked', times: 0, delay_ms: 25_000 })
  const page = await openAs('host', `/chat/${server.ids.coffee}`)
  await write(page, 'I am here already')
  await expect(messages(page).getByText('I am here already')).toBeVisible()
  const earlier = messages(page).getByText('Great, see you there')
  expect(await earlier.count()).toBe(0)
  await expect(earlier).toBeVisible()
})

test('what one reads in a group stays while the line is renewed', async ({ openAs, server }) => {
  await server.fault({ on: 'GET /friends/blocked', reply: { status: 500 } })
  await server.fault({ on: 'GET /friends/blocked', times: 0, delay_ms: 25_000 })
  const page = await openAs('host', `/chat/${server.ids.coffee}`)
  const earlier = messages(page).getByText('Great, see you there')
  await expect(earlier).toBeVisible()
  await server.door('POST /sockets/close', { user: 'host', lost: true })
  await expect.poll(async () => (await server.calls('?path=chat:join')).length).toBe(2)
  await write(page, 'Still here')
  await expect(messages(page).getByText('Still here')).toBeVisible()
  await expect(earlier).toBeVisible()
})

test('a half-written message waits while one is elsewhere', async ({ openAs }) => {
  const page = await openAs('host', '/friends')
  const chat = page.getByRole('button', { name: /Coffee/ })
  await chat.click()
  await field(page).fill('Half a sentence')
  await page.goBack()
  await chat.click()
  await expect(field(page)).toHaveValue('Half a sentence')
  await page.reload() // as after the system has ended the app
  await expect(field(page)).toHaveValue('Half a sentence')
  await write(page, 'The whole sentence')
  await page.goBack()
  await chat.click()
  await expect(messages(page).getByText('The whole sentence')).toBeVisible()
  await expect(field(page)).toHaveValue('')
})

test('who presses an emoji, or Send, with a mouse goes on writing', async ({ openAs, server }) => {
  const page = await openAs('host', `/chat/${server.ids.coffee}`)
  await field(page).pressSequentially('On my way')
  await page.getByRole('button', { name: 'Emoji' }).click()
  await page.getByRole('button', { name: '🏃' }).click()
  await page.keyboard.type(' wait')
  await expect(field(page)).toHaveValue('On my way🏃 wait')
  await page.getByRole('button', { name: 'Send' }).click()
  await page.keyboard.type('for me')
  await expect(field(page)).toHaveValue('for me')
})

test('a phone on its side shows five short messages, a long link, and Send above its keyboard', async ({
  page,
  openAs,
  server,
}) => {
  const texts = ['I am here', 'At the window', 'With a scarf', 'Do you see me?', 'Come in']
  const written = texts.map(body => ({ from: 'host', body, minutes_ago: 1 }))
  await server.door('POST /seed', { chats: [{ room: 'coffee', messages: written }] })
  await page.setViewportSize({ width: 740, height: 360 })
  await openAs('host', `/chat/${server.ids.coffee}`)
  for (const text of texts) await expect(messages(page).getByText(text)).toBeInViewport({ ratio: 1 })
  const link = `https://example.com/${'on/'.repeat(40)}`
  await write(page, link)
  await expect(messages(page).getByText(link)).toBeInViewport({ ratio: 1 })
  await page.setViewportSize({ width: 740, height: 150 })
  await field(page).fill('one more line\n'.repeat(9))
  await expect(page.getByRole('button', { name: 'Send' })).toBeInViewport({ ratio: 1 })
})

test('who leaves a group keeps their name in it, and their other phone is out as well', async ({
  openAs,
  openBeside,
  server,
}) => {
  const { ids } = await server.door('POST /seed', {
    activities: [
      { key: 'walk', host: 'host', members: ['guest', 'stranger'], draft: { max_participants: 4 } },
    ],
    chats: [{ room: 'walk', messages: [{ from: 'guest', body: 'I bring a map', minutes_ago: 5 }] }],
  })
  const host = await openAs('host', `/chat/${ids.walk}`)
  const guest = await openBeside('guest', `/chat/${ids.walk}`)
  await expect(messages(guest).getByText('I bring a map')).toBeVisible()
  const name = messages(host).getByText('Daniel', { exact: true })
  await expect(name).toBeVisible()
  const { token } = await server.signIn('guest')
  await server.call(`POST /intents/${ids.walk}/leave`, undefined, token)
  await expect(messages(host).getByText('Daniel left the activity')).toBeVisible()
  await expect(name).toBeVisible()
  await expect(guest.getByText('This chat has closed')).toBeVisible()
  await expect(field(guest)).toHaveCount(0)
})

test('somebody whom the organizer removes reads so, and can write no more', async ({ openAs, server }) => {
  const guest = await openAs('guest', `/chat/${server.ids.coffee}`)
  await write(guest, 'Hi')
  const { token } = await server.signIn('host')
  await server.call(`DELETE /intents/${server.ids.coffee}/members/${server.ids.guest}`, undefined, token)
  await expect(guest.getByText('The organizer removed you from this group.')).toBeVisible()
  await expect(field(guest)).toHaveCount(0)
  await expect(guest.getByText('Hi', { exact: true })).toHaveCount(0)
})

test('what disappears after a minute is there until then, also on a phone that runs fast', async ({
  openAs,
  openBeside,
  server,
}) => {
  const { token } = await server.signIn('host')
  await server.call(`PUT /chats/${server.ids.coffee}/settings`, { message_retention: '1_min' }, token)
  const host = await openAs('host', `/chat/${server.ids.coffee}`)
  const guest = await openBeside('guest')
  await guest.clock.install({ time: Date.now() + 10 * 60_000 })
  await write(host, 'For a minute')
  await guest.goto(`/chat/${server.ids.coffee}`)
  await expect(messages(guest).getByText('For a minute')).toBeVisible()
  await server.door('POST /clock', { advance_ms: 62_000 })
  await guest.clock.runFor(62_000)
  await expect(messages(guest).getByText('For a minute')).toHaveCount(0)
  await expect(messages(guest).getByText('Great, see you there')).toBeVisible()
})

test('what disappears while the phone sleeps is gone when it wakes, also without a connection', async ({
  openAs,
  openBeside,
  server,
}) => {
  const { token } = await server.signIn('host')
  await server.call(`PUT /chats/${server.ids.coffee}/settings`, { message_retention: '1_min' }, token)
  const host = await openAs('host', `/chat/${server.ids.coffee}`)
  const guest = await openBeside('guest')
  await guest.clock.install()
  await guest.goto(`/chat/${server.ids.coffee}`)
  await write(host, 'For a minute')
  const text = messages(guest).getByText('For a minute')
  await expect(text).toBeVisible()
  await sleepAndWake(guest, () => guest.context().setOffline(true))
  await expect(text).toHaveCount(0)
})

test('a text that was not sent goes with the account', async ({ openAs, server }) => {
  const page = await openAs('guest', `/chat/${server.ids.coffee}`)
  await server.fault({
    on: 'socket chat:send',
    reply: { status: 200, body: { ok: false, error: 'rate_limited' } },
    times: 0, // it goes out once more by itself, soon after the connection has come
  })
  await write(page, 'Not yet')
  await expect(page.getByText('Too many messages, try again in a moment · Tap to retry')).toBeVisible()
  expect(await keptTexts(page)).toHaveLength(1)
  await server.door('POST /sockets/close', { user: 'guest', revoke: true })
  await expect(page.getByText('Welcome to Mevrando')).toBeVisible()
  expect(await keptTexts(page)).toEqual([])
})

test('a chat takes no harm from what it can’t read', async ({ page, openAs, server }) => {
  const room = server.ids.coffee!
  const key = `mevra.chatOutbox:${server.ids.host}:${room}`
  await page.addInitScript(name => localStorage.setItem(name, '[{"id":1},'), key)
  await openAs('host', `/chat/${room}?draft=${encodeURIComponent('Happy\u202E birthday\u0007!')}`)
  await expect(field(page)).toHaveValue('Happy birthday!')

  const send = (payload: object) =>
    server.door('POST /events', { to: `room:${room}`, event: 'chat:message', payload })
  const message = { room_id: room, sender_id: server.ids.guest, created_at: new Date().toISOString() }
  await expect(messages(page)).toBeVisible()
  await send({ ...message, id: 'a', room_id: server.ids.hike, body: 'Elsewhere' })
  await send({ ...message, id: 'b', body: '📷', media: { kind: 'image' } })
  await send({ ...message, id: 'c', body: 'Ron', kind: 'system', system_event: 'waved' })
  await send({ ...message, id: 'd', body: 'Some day', created_at: 'some day' })
  await expect(messages(page).getByText('Some day')).toBeVisible()
  await expect(messages(page).getByText('Ron')).toBeVisible()
  await expect(page.getByText('Elsewhere')).toHaveCount(0)
  await write(page, 'Still here')
  await expect(status(page, 'Sent').or(status(page, 'Read')).last()).toBeVisible()
})
