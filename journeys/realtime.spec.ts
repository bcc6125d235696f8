import type { Page } from '@playwright/test'
import { signInAs } from './signingIn.ts'
import { expect, onceRead, type Server, test } from './test.ts'

/** Somebody who would like to come along. */
const ask = (server: Server, who: string) =>
  server.door('POST /seed', {
    activities: [{ key: `walk with ${who}`, host: 'host', start_minutes: 300, pending: [who] }],
  })
const wish = (page: Page, name: string) => page.getByText(`${name} wants to join`, { exact: true })

test('a guest asks to join, the host sees it and accepts, and the guest knows at once', async ({
  openAs,
  openBeside,
  server,
}) => {
  const host = await openAs('host', '/activities')
  await expect(host.getByRole('heading', { name: 'Hike' })).toBeVisible()
  const guest = await openBeside('guest', '/controls')
  await guest.evaluate(() => localStorage.setItem('mevra.safetyTipsSeen', '1'))
  await guest.goto(`/activity/${server.ids.hike}`)
  await guest.getByRole('button', { name: 'Ask to join' }).click()
  await guest.getByRole('button', { name: 'Send request' }).click(onceRead)
  await expect(guest.getByText('Your request is waiting for the host.')).toBeVisible()
  await expect(wish(host, 'Daniel').first()).toBeVisible()
  await expect(host.getByRole('button', { name: 'Join request · Hike: Daniel wants to join' })).toBeVisible()

  await guest.getByRole('button', { name: 'Back' }).click()
  await host.getByRole('button', { name: 'Accept', exact: true }).click()
  await guest.getByRole('button', { name: "Hike: You're in ✓" }).click() // no push can tell it here
  await expect(guest).toHaveURL(`/chat/${server.ids.hike}`)

  const { token } = await server.signIn('host')
  const destination = { name: 'Old port', lat: 32.1, lng: 34.77 }
  await server.call(`PATCH /intents/${server.ids.hike}`, { destination }, token)
  await expect(guest.getByRole('button', { name: /^Hike: Time or place changed · / })).toBeVisible()
})

test('a session that is ended from elsewhere leaves nothing for the next user', async ({
  openAs,
  server,
}) => {
  await ask(server, 'stranger')
  const page = await openAs('host', '/activities')
  await expect(wish(page, 'Maya')).toBeVisible()
  await server.door('POST /sockets/close', { user: 'host', revoke: true })
  await expect(page.getByText('Welcome to Mevrando')).toBeVisible()
  const kept = await page.evaluate(() =>
    Object.keys(localStorage).filter(key => /auth|activeIntent|offline/.test(key)),
  )
  expect(kept).toEqual([])

  // the next user's own lists never arrive
  await server.fault({ on: 'GET /join-requests', times: 0, reply: { status: 500 } })
  await page.getByRole('button', { name: 'Get started' }).click()
  await signInAs(page, 'stranger')
  await page.getByRole('tab', { name: 'Activities' }).click()
  await expect(page.getByRole('heading', { name: 'Games' })).toBeVisible()
  await expect(wish(page, 'Maya')).toHaveCount(0)
})

test('the server goes away and comes back: a cover meanwhile, then fresh lists', async ({
  openAs,
  server,
}) => {
  const page = await openAs('host', '/activities')
  await expect(page.getByRole('heading', { name: 'Hike' })).toBeVisible()
  await server.door('PATCH /settings', { down: 'cut' })
  const cover = page.getByText('No connection')
  await expect(cover.first()).toBeVisible()
  await ask(server, 'stranger')
  await server.door('PATCH /settings', { down: false })
  await expect(cover).toBeHidden({ timeout: 20_000 })
  await expect(wish(page, 'Maya')).toBeVisible({ timeout: 20_000 })
})

test('lists that could not be read are read again, though the connection stands', async ({
  page,
  openAs,
  server,
}) => {
  await ask(server, 'stranger')
  await page.clock.install()
  await server.fault({ on: 'GET /join-requests', reply: { status: 500 } })
  await openAs('host', '/activities')
  await expect(page.getByRole('heading', { name: 'Hike' })).toBeVisible()
  await expect(async () => {
    await page.clock.fastForward(10_000)
    await expect(wish(page, 'Maya')).toBeVisible({ timeout: 500 })
  }).toPass()
})
