import type { Page } from '@playwright/test'
import type { Changes } from '../src/platform/hook'
import { expect, test } from './test.ts'

const GRANTED = { granted: true, canAskAgain: true, answer: true }
const UNASKED = { ...GRANTED, granted: false }
/** Where the sample's guest meets others for a coffee. */
const SPOT = { lat: 32.0013703, lng: 34.7327201 }
const fixAt = (metresNorth: number) => ({
  lat: SPOT.lat + metresNorth / 111_195,
  lng: SPOT.lng,
  accuracy: 10,
  timestamp: null,
  mocked: false,
})

const preset = (page: Page, location: Changes['location'], more: Changes = {}) =>
  page.addInitScript(
    changes => {
      globalThis.__platformPreset = changes
    },
    { notifications: { permission: GRANTED }, location, ...more },
  )
const place = (page: Page) => page.getByRole('region', { name: 'Place', exact: true })
const locate = (page: Page) => place(page).getByRole('button', { name: 'Locate' }).click()

test.describe('where the user is', () => {
  test.use({ askPermissions: ['location'] })
  const primer = (page: Page) => page.getByRole('dialog', { name: 'Find activities near you' })

  test('the phone says it to whoever allows it', async ({ page, openAs }) => {
    await preset(page, { permission: UNASKED })
    await openAs('stranger', '/controls')
    await locate(page)
    await primer(page).getByRole('button', { name: 'Allow' }).click()
    await expect(place(page)).toContainText('device: Dizengoff Street, Tel Aviv-Yafo')
  })

  for (const [name, press, answer] of [
    ['says "Not now"', 'Not now', true],
    ['refuses', 'Allow', false],
  ] as const) {
    test(`the network says it when the user ${name}, and nobody asks again`, async ({ page, openAs }) => {
      await preset(page, { permission: { ...UNASKED, answer } })
      await openAs('stranger', '/controls')
      await locate(page)
      await primer(page).getByRole('button', { name: press }).click()
      await expect(place(page)).toContainText('ip: ')
      await locate(page) // a question would hold the answer back
      await expect(place(page)).toContainText('ip: ')
    })
  }

  test('a phone that needs too long is not waited for, and what it finds serves the next search', async ({
    page,
    openAs,
    server,
  }) => {
    await server.fault({ on: 'GET /users/me/ip-location', times: 0, reply: { status: 500 } })
    await preset(page, { permission: GRANTED, fix: null })
    await openAs('stranger', '/controls')
    await locate(page)
    await expect(place(page)).toContainText('fallback: ', { timeout: 8000 })
    await page.evaluate(fix => __platform.set('location', { fix }), fixAt(0))
    await page.evaluate(() => __platform.set('location', { fix: null }))
    await locate(page)
    await expect(place(page)).toContainText('last_known: ', { timeout: 8000 })
  })
})

test('the GPS follows a meetup step by step, and rests once the user is there', async ({ page, openAs }) => {
  await preset(page, { permission: GRANTED, fix: fixAt(1000) })
  await openAs('guest', '/controls')
  const ops = () =>
    page.evaluate(() => __platform.calls.filter(call => call.facility === 'location').map(call => call.op))
  await expect(place(page)).toContainText('GPS: en_route, 1000 m')
  for (const metres of [300, 60]) {
    await page.evaluate(fix => __platform.set('location', { fix }), fixAt(metres))
    await expect(place(page)).toContainText(`GPS: en_route, ${metres} m`)
  }
  expect(await ops()).toEqual(['watch'])
  await page.evaluate(fix => __platform.set('location', { fix }), fixAt(20))
  await expect(place(page)).toContainText('GPS: arrived, 20 m')
  await expect.poll(ops).toEqual(['watch', 'stop'])
})

test('a new way of travelling shows its own route, whatever was on its way', async ({
  page,
  openAs,
  server,
}) => {
  await server.fault({ on: 'GET /routes/route', delay_ms: 2000 })
  await preset(page, { permission: GRANTED, fix: fixAt(1000) })
  await openAs('guest', '/controls')
  const modes = place(page).getByRole('radiogroup', { name: "I'm getting there:" })
  await expect.poll(async () => (await server.calls('?path=/routes/route')).length).toBe(1)
  await modes.getByRole('radio', { name: 'Walking' }).click()
  const walk = place(page).getByText(/^Walking: about \d+ min$/)
  await expect(walk).toBeVisible()
  await expect
    .poll(async () => (await server.calls('?path=/routes/route')).map(call => call.status))
    .toEqual([200, 200])
  await expect(walk).toBeVisible()
  await page.reload()
  await expect(modes.getByRole('radio', { name: 'Walking' })).toBeChecked()
})

test('each navigation app gets its own link, and its web page where it is missing', async ({
  page,
  openAs,
}) => {
  await preset(page, {}, { links: { opens: ['waze', 'https'] } })
  await openAs('stranger', '/controls')
  await page.context().route(/waze|google/, route => route.fulfill({ body: 'a map' }))
  const opened = () =>
    page.evaluate(() => __platform.calls.filter(call => call.facility === 'links').map(call => call.args[0]))
  const waze = place(page).getByRole('button', { name: 'Open the route in Waze' })
  const notice = page.getByRole('dialog', { name: 'Before you head out' })

  await waze.click()
  await notice.getByRole('button', { name: 'Cancel' }).click()
  await expect(notice).toBeHidden()
  await waze.click()
  await notice.getByRole('button', { name: 'Open Waze' }).click()
  await expect.poll(opened).toEqual(['waze://?ll=32.0021,34.7381&navigate=yes'])

  await place(page).getByRole('radio', { name: 'Walking' }).first().click()
  await place(page).getByRole('button', { name: 'Open the route in Google Maps' }).click()
  await expect
    .poll(async () => (await opened()).slice(1))
    .toEqual([
      'google.navigation:q=32.0021,34.7381&mode=w',
      'https://www.google.com/maps/dir/?api=1&destination=32.0021%2C34.7381&travelmode=walking',
    ])

  await page.evaluate(() => __platform.set('links', { opens: [] }))
  await waze.click()
  await expect(place(page).getByRole('alert')).toHaveText(/Couldn't open the navigation app/)
})
