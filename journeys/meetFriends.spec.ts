import type { Page, Request } from '@playwright/test'
import { he } from '../src/i18n/locales/he.ts'
import type { Changes, Part } from '../src/platform/hook'
import { expect, type Server, test } from './test.ts'

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true })

/** At the same table, for the phone's next start. */
const equip = (page: Page, lacks: Part[], more: Changes = {}) =>
  page.addInitScript(
    changes => {
      globalThis.__platformPreset = changes
    },
    {
      build: { lacks },
      location: { permission: { granted: true, canAskAgain: true, answer: true } },
      ...more,
    },
  )

async function openPanel(page: Page, card: string): Promise<void> {
  await button(page, 'Friend actions').click()
  await button(page, card).click()
}

async function ownCode(page: Page): Promise<string> {
  const code = page.getByText(/^[2-9A-HJKMNP-Z]{10}$/)
  await expect(code).toBeVisible()
  return (await code.textContent())!
}

/** As a hand bumps the phone against another one. */
const jolt = (page: Page) =>
  page.evaluate(async () => {
    const feel = (z: number) => globalThis.__platform.emit('sensors', 'reading', { x: 0, y: 0, z })
    feel(4)
    await new Promise(done => setTimeout(done, 200))
    feel(1)
  })

/** What the one phone sends over Bluetooth, the other hears from now on. */
async function layBeside(from: Page, to: Page): Promise<void> {
  const advertised = () =>
    from.evaluate(() => globalThis.__platform.calls.findLast(({ op }) => op === 'advertise')?.args[0])
  await expect.poll(advertised).toBeTruthy()
  await to.evaluate(
    serviceUuid => {
      const advert = { serviceUuids: [serviceUuid], rssi: -50 }
      setInterval(() => globalThis.__platform.emit('bluetooth', 'advert', advert), 500)
    },
    await advertised(),
  )
}

const scans = (server: Server) => server.calls('?path=/friends/qr/scan')

test('a friend by typed code, tagged, whose group narrows the list', async ({
  openAs,
  openBeside,
  server,
}) => {
  test.slow()
  const maya = await openBeside('stranger', '/buddies')
  await openPanel(maya, 'QR code')
  const code = await ownCode(maya)

  const page = await openAs('guest', '/buddies')
  await openPanel(page, 'QR code')
  await page.getByRole('tab', { name: 'Scan' }).click()
  await expect(page.locator('video')).toBeVisible()
  await page.evaluate(() => globalThis.__platform.emit('camera', 'qr', 'WIFI:S:home;T:WPA;P:secret;;'))
  await expect(page.getByText("That's not a Mevrando QR code.")).toBeVisible()
  const field = page.getByPlaceholder('ABCD234567')
  await field.fill('ABCD23456O')
  await button(page, 'Connect').click()
  await expect(button(page, 'Connect')).toBeEnabled()
  expect(await scans(server)).toEqual([])

  await field.fill(`${code.slice(0, 5).toLowerCase()}-${code.slice(5)}`)
  await server.door('POST /sockets/close', { user: 'guest', lost: true }) // whose code it is comes over that line
  await field.press('Enter')
  await expect(page.getByRole('heading', { name: 'Found Maya!' })).toBeVisible()
  await button(page, 'Add friend').click()
  await expect(page.getByText('Request sent to Maya')).toBeVisible()
  await button(page, 'Close').click()

  await button(maya, 'Close').click()
  await button(maya, 'Accept: Daniel wants to add you as a friend').click()
  await page.getByRole('checkbox', { name: 'Coffee friends' }).click()
  await button(page, 'Save (1 group)').click()
  await page.getByRole('radio', { name: 'Group Coffee friends' }).click()
  await expect(button(page, /^Maya, /)).toBeVisible()
  await expect(button(page, /^Noa, /)).toBeHidden()
})

test('two bump their phones, compare the code, and connect', async ({ page, openAs, openBeside, server }) => {
  test.slow()
  await server.door('PATCH /settings', { handshake_pin: true })
  await equip(page, ['sensors', 'bluetooth'])
  await openAs('guest', '/buddies')
  const maya = await openBeside('stranger', '/legal/terms')
  await equip(maya, ['bluetooth'])
  await maya.goto('/buddies')
  await openPanel(page, 'Digital handshake')
  await openPanel(maya, 'Digital handshake')
  await expect(maya.getByText(/^Bump your phones together/)).toBeVisible()
  await Promise.all([button(page, 'Bump now').click(), jolt(maya)])

  const match = (phone: Page) => phone.getByRole('img', { name: /^Match code/ })
  const pin = await match(page).textContent()
  await expect(match(maya)).toHaveText(pin!)
  for (const phone of [page, maya]) await button(phone, `Confirm pair / group (code ${pin})`).click()

  await button(page, 'Connect').click()
  await button(page, 'Undo').click()
  await button(page, 'Connect').click()
  await expect(page.getByText("Sent. You'll be connected when the others confirm.")).toBeVisible({
    timeout: 10_000,
  })
  await button(page, 'Close').click()
  await button(maya, 'Connect').click()
  await expect(maya.getByText('1 new friend added!')).toBeVisible({ timeout: 10_000 })
  expect(await server.calls('?user=guest&path=/handshake/*/commit')).toHaveLength(1)
  await button(maya, 'Close').click()
  await expect(button(maya, /^Daniel, /)).toBeVisible()
  await expect(button(page, /^Maya, /)).toBeVisible()
})

test('two people side by side tap each other, and whoever closes the window is gone', async ({
  page,
  openAs,
  openBeside,
  server,
}) => {
  test.slow()
  await equip(page, [])
  await openAs('guest', '/buddies')
  const maya = await openBeside('stranger', '/legal/terms')
  await equip(maya, [])
  await maya.goto('/buddies')
  await openPanel(page, 'Nearby friends')
  await openPanel(maya, 'Nearby friends')
  await layBeside(maya, page)
  await button(page, 'Add Maya').click()
  await expect(page.getByText('Waiting for them to tap yours…')).toBeVisible()

  await server.fault({ on: 'POST /friends/nearby', user: 'guest', delay_ms: 3000 })
  const looks = new Set<Request>()
  const isCall = (request: Request, method: string) =>
    request.method() === method && request.url().endsWith('/friends/nearby')
  page.on('request', request => isCall(request, 'POST') && looks.add(request))
  page.on('requestfinished', request => looks.delete(request))
  const farewell = page.waitForRequest(request => isCall(request, 'DELETE'))
  await expect.poll(() => looks.size).toBe(1)
  await button(page, 'Close').click()
  await farewell
  await expect.poll(() => looks.size, { timeout: 1000 }).toBe(0) // one that came later would list the user again
  await expect(button(maya, 'Add Daniel')).toBeHidden()

  await openPanel(page, 'Nearby friends')
  await button(page, 'Add Maya').click()
  await expect(maya.getByText('Tapped yours: tap to confirm')).toBeVisible()
  await button(maya, 'Add Daniel').click()
  await expect(maya.getByRole('dialog', { name: 'Nearby friends' })).toBeHidden()
  await expect(button(maya, /^Daniel, /)).toBeVisible()
})

test('somebody who turns up nearby just as another is tapped gets no tap', async ({
  page,
  openAs,
  server,
}) => {
  const people = [{ id: server.ids.stranger, display_name: 'Maya' }]
  await page.route(/\/friends\/nearby$/, route => route.fulfill({ json: { people } }))
  await equip(page, [])
  await openAs('guest', '/buddies')
  await openPanel(page, 'Nearby friends')
  const place = (await button(page, 'Add Maya').boundingBox())!
  people.unshift({ id: server.ids.host, display_name: 'Zoe' })
  await page.evaluate(async ({ x, y }) => {
    while (!document.body.textContent.includes('Zoe')) await new Promise(requestAnimationFrame)
    const hit = document.elementFromPoint(x + 10, y + 10) as HTMLElement
    hit.click()
  }, place)
  await button(page, 'Add Maya').click()
  await expect.poll(() => server.calls(`?path=/friends/nearby/${server.ids.stranger}/tap`)).toHaveLength(1)
  expect(await server.calls(`?path=/friends/nearby/${server.ids.host}/tap`)).toEqual([])
})

test('an own code is renewed, and never shown past its end', async ({ page, openAs, server }) => {
  await page.clock.install()
  await openAs('guest', '/buddies')
  await openPanel(page, 'QR code')
  const first = await ownCode(page)
  await server.fault({ on: 'GET /friends/qr', times: 0, reply: { status: 500 } })
  await page.clock.fastForward(241_000)
  await expect(page.getByRole('alert')).toBeVisible()
  await expect(page.getByText(first)).toBeVisible()
  await page.clock.fastForward(60_000)
  await expect(page.getByText(first)).toBeHidden()
  await server.door('DELETE /faults')
  await page.clock.fastForward(31_000)
  expect(await ownCode(page)).not.toBe(first)
})

test("a friend's code that the phone's own camera has read leads to the friends", async ({
  openAs,
  openBeside,
  server,
}) => {
  const { token } = await server.signIn('stranger')
  const { code } = (await server.call('GET /friends/qr', undefined, token)).body
  const page = await openAs('guest', `/friend/${code}`)
  await expect(page.getByRole('heading', { name: 'Found Maya!' })).toBeVisible()
  await expect(page).toHaveURL(/\/buddies$/)
  const nobody = await openBeside('guest', '/legal/terms')
  await nobody.evaluate(() => localStorage.removeItem('insecure-dev-only:mevra.auth.session'))
  await nobody.goto(`/friend/${code}`)
  await expect(nobody).toHaveURL(/:\d+\/$/)
})

test('in Hebrew the cards run from the right, and the scan icon does not', async ({ page, openAs }) => {
  await page.addInitScript(() => localStorage.setItem('mevra.language', 'he'))
  await openAs('guest', '/buddies')
  await button(page, he.friendsMenu.open).click()
  const leftOf = async (name: string) => (await button(page, name).boundingBox())!.x
  expect(await leftOf(he.friendsMenu.nearby)).toBeGreaterThan(await leftOf(he.friendsMenu.qr))
  const cells = await button(page, he.friendsMenu.qr)
    .locator('[dir=ltr] > div:last-child > div')
    .evaluateAll(found => found.map(cell => cell.getBoundingClientRect().x))
  expect(cells).toHaveLength(9)
  expect(cells[0]).toBeLessThan(cells[1]!)

  await button(page, he.friendsMenu.qr).click()
  await expect(page.getByRole('tab', { name: he.qrConnect.mine })).toBeVisible()
  await ownCode(page)
})
