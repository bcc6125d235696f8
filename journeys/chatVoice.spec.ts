import type { Page } from '@playwright/test'
import { expect, type Server, test } from './test.ts'

test.setTimeout(90_000) // two phones, one after the other

const press = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).last().click()
const heard = (page: Page, words: string) =>
  page.evaluate(text => __platform.emit('speech', 'result', text, true), words)
const played = (page: Page) =>
  page.evaluate(() =>
    __platform.calls.filter(({ facility }) => facility === 'audio').map(({ args }) => args[0]),
  )

const uploads = (server: Server) => server.calls(`?path=/chats/${server.ids.coffee}/voice`)

async function record(page: Page, words: string): Promise<void> {
  await press(page, 'Record a voice message')
  await expect(page.getByText(/0:01 \/ 0:30/)).toBeVisible()
  await heard(page, words)
}

test('a voice message is refused, sent again as the same one, and played by both', async ({
  openAs,
  openBeside,
  server,
}) => {
  const chat = `/chat/${server.ids.coffee}`
  const guest = await openAs('guest', chat)
  const host = await openBeside('host', chat)
  await server.fault({ on: 'POST /chats/*/voice', reply: { status: 413 } })
  await record(guest, 'I am on my way')
  await press(guest, 'Send voice message')
  await guest.getByText('The recording is too large. · Tap to retry').click()
  const voice = /^Play voice message, 0:0\d$/
  await expect(host.getByRole('button', { name: voice })).toBeVisible()
  const sent = await uploads(server)
  expect(sent.map(({ body }) => JSON.stringify(body))).toEqual(
    Array(2).fill(expect.stringContaining('voice.m4a')),
  )

  await guest.evaluate(() => __platform.set('speech', { microphone: true }))
  await press(guest, 'Record a voice message')
  await expect(guest.getByText(/0:0[2-9] \/ 0:30/)).toBeVisible()
  await press(guest, 'Send voice message')
  await expect(host.getByRole('button', { name: voice })).toHaveCount(2)
  await host.getByRole('button', { name: voice }).first().click()
  await expect.poll(() => played(host)).toEqual([expect.stringContaining('/voice/')])
  await press(guest, voice)
  await expect.poll(() => played(guest)).toEqual([expect.stringContaining('blob:')])
})

test('one that fails after its chat was left is told all the same', async ({ openAs, server }) => {
  const page = await openAs('guest', '/friends')
  await page.getByRole('button', { name: /Coffee/ }).click()
  await server.fault({ on: 'POST /chats/*/voice', delay_ms: 1500, reply: { status: 413 } })
  await record(page, 'Hello')
  await press(page, 'Send voice message')
  await expect.poll(async () => (await uploads(server)).length).toBe(1)
  await page.goBack()
  await expect(page.getByText('The recording is too large.')).toBeVisible()
})

test.describe('in Hebrew', () => {
  test.use({ locale: 'he-IL' })

  test('what nobody could understand is not sent, and what was deleted neither', async ({
    openAs,
    server,
  }) => {
    const page = await openAs('guest', `/chat/${server.ids.coffee}`)
    const start = page.getByRole('button', { name: 'הקלטת הודעה קולית' })
    await start.click()
    await expect(page.getByText(/0:01 \/ 0:30/)).toBeVisible()
    await press(page, 'שליחת ההודעה הקולית')
    await expect(page.getByText(/לא הצלחנו לזהות מילים בהקלטה/)).toBeVisible()
    await start.click()
    await heard(page, 'שלום')
    await press(page, 'מחיקת ההקלטה')
    await expect(start).toBeVisible()
    expect(await uploads(server)).toEqual([])
  })
})

test('a double tap on Send sends the text, and records nothing', async ({ openAs, server }) => {
  const page = await openAs('guest', `/chat/${server.ids.coffee}`)
  const field = page.getByLabel('Write a message…')
  await field.fill('On my way')
  await page.getByRole('button', { name: 'Send', exact: true }).dblclick()
  await expect(page.getByTestId('messages').getByText('On my way')).toBeVisible()
  await expect(field).toBeVisible()
})
