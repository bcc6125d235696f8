import type { Browser, Page } from '@playwright/test'
import { signInAs } from './signingIn.ts'
import { expect, type Server, test } from './test.ts'

/** A phone that doesn't ask for anything. */
const settle = (page: Page) =>
  page.addInitScript(() => {
    const permission = { granted: true, canAskAgain: true, answer: true }
    globalThis.__platformPreset = { notifications: { permission } }
  })

async function signIn(page: Page, user: string): Promise<void> {
  await signInAs(page, user)
  await page.getByRole('tab', { name: 'Activities' }).click()
}

/** Somebody else's phone. */
async function openSecond(browser: Browser, server: Server, user: string): Promise<Page> {
  const context = await browser.newContext({ baseURL: server.url, locale: 'en-US' })
  const page = await context.newPage()
  await settle(page)
  await page.goto('/sign-in')
  await signIn(page, user)
  await page.goto('/activities') // with this tab alone
  return page
}

test('a guest asks to join, the host sees it and accepts, and the guest knows at once', async ({
  browser,
  openAs,
  server,
}) => {
  const host = await openAs('host', '/activities')
  const guest = await openSecond(browser, server, 'guest')
  await expect(host.getByText('Daniel asked: accepted')).toBeVisible()

  await guest.getByLabel('Activity', { exact: true }).fill(server.ids.hike!)
  await guest.getByRole('button', { name: 'requestJoin' }).click()
  await expect(guest.getByText('hike of Noa: pending')).toBeVisible()
  await expect(host.getByText('Daniel asked: pending')).toBeVisible()
  await expect(host.getByRole('button', { name: 'Join request: Daniel wants to join' })).toBeVisible()

  await host.getByRole('button', { name: 'accept' }).first().click()
  await expect(guest.getByText('hike of Noa: accepted')).toBeVisible()
  await expect(guest.getByText('Room hike: 1')).toBeVisible()
  await guest.context().close()
})

test('a session that is ended from elsewhere leaves nothing for the next user', async ({
  openAs,
  server,
}) => {
  const page = await openAs('host', '/activities')
  await expect(page.getByText('Daniel asked: accepted')).toBeVisible()
  await server.door('POST /sockets/close', { user: 'host', revoke: true })
  await expect(page.getByText('Welcome to Mevrando')).toBeVisible()
  const kept = await page.evaluate(() =>
    Object.keys(localStorage).filter(key => /auth|activeIntent/.test(key)),
  )
  expect(kept).toEqual([])

  // the next user's own lists never arrive
  await server.fault({ on: 'GET /join-requests', times: 0, reply: { status: 500 } })
  await page.getByRole('button', { name: 'Get started' }).click()
  await signIn(page, 'stranger')
  await expect(page.getByText('"connected":true').last()).toBeVisible()
  await expect(page.getByText('Daniel asked')).toHaveCount(0)
})

test('the server goes away and comes back: a cover meanwhile, then fresh lists', async ({
  openAs,
  server,
}) => {
  const page = await openAs('host', '/activities')
  await expect(page.getByText('Daniel asked: accepted')).toBeVisible()
  await server.door('PATCH /settings', { down: 'cut' })
  const cover = page.getByText('No connection')
  await expect(cover.first()).toBeVisible()
  await server.door('POST /seed', { activities: [{ key: 'new', host: 'host', pending: ['stranger'] }] })
  await server.door('PATCH /settings', { down: false })
  await expect(cover).toBeHidden({ timeout: 20_000 })
  await expect(page.getByText('Maya asked: pending')).toBeVisible({ timeout: 20_000 })
})

test('lists that could not be read are read again, though the connection stands', async ({
  page,
  openAs,
  server,
}) => {
  await page.clock.install()
  await server.fault({ on: 'GET /join-requests', reply: { status: 500 } })
  await openAs('host', '/activities')
  await expect(page.getByText('"connected":true')).toBeVisible()
  await expect(async () => {
    await page.clock.fastForward(10_000)
    await expect(page.getByText('Daniel asked: accepted')).toBeVisible({ timeout: 500 })
  }).toPass()
})
