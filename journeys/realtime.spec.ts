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
  await host.getByRole('button', { name: /^Accept: / }).click()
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

test('a friend whom the host lets come along to a full activity has a place there at once', async ({
  openAs,
  server,
}) => {
  const draft = { custom_title: 'Trip', max_participants: 2, allow_nominations: true }
  const { ids } = await server.door('POST /seed', {
    friends: [['guest', 'stranger']],
    activities: [{ key: 'trip', host: 'host', start_minutes: 240, members: ['guest'], draft }],
  })
  const { token } = await server.signIn('guest')
  await server.call(`POST /intents/${ids.trip}/nominations`, { friend_id: server.ids.stranger }, token)
  const page = await openAs('host', '/activities')
  await expect(page.getByText('2/2 people')).toBeVisible()
  await page.getByRole('button', { name: /^Approve: / }).click()
  await expect(page.getByText('2/3 people')).toBeVisible()
})

test('who suggests a change, and who steps down, hear that it got there, though no reply does', async ({
  openAs,
  openBeside,
  server,
}) => {
  const guest = await openAs('guest', '/activities')
  const host = await openBeside('host', '/activities')
  const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click(onceRead)
  await guest.emulateMedia({ reducedMotion: 'reduce' }) // or the next button may still be on its way
  await guest.getByRole('tab', { name: /^Registered/ }).click()
  await press(guest, 'Suggest a change')
  await press(guest, 'Remove destination')
  await server.fault({ on: 'POST /activities/*/suggest-change', cut: 'after' })
  await press(guest, 'Send suggestion')
  await expect(guest.getByText('Your suggestion is waiting for the host')).toBeVisible()
  await expect(host.getByText('Pending suggestions')).toBeVisible()

  await press(host, 'Actions for Coffee')
  await host.getByRole('menuitem', { name: 'Leave activity' }).click()
  await server.fault({ on: 'POST /intents/*/host/leave', cut: 'after' })
  const confirm = host.getByRole('menuitem', { name: /: tap again to confirm$/ })
  await expect(async () => {
    await confirm.click({ timeout: 500 }) // too early it is the second half of a double tap
    await expect(confirm).toBeHidden({ timeout: 500 })
  }).toPass()
  await expect(host.getByText("We're asking the participants who'll take over.")).toBeVisible()
  await expect(host.getByRole('alert')).toHaveCount(0)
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
