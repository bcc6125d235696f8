import type { Page } from '@playwright/test'
import { he } from '../src/i18n/locales/he.ts'
import type { Changes } from '../src/platform/hook'
import type { Point } from '../src/services/records/common'
import { answer, expect, leaveAndReturn, onceRead, type Server, test } from './test.ts'

const CAFE = { lat: 32.0021, lng: 34.7381 }
const GRANTED = { granted: true, canAskAgain: true, answer: true }
const fixAt = (metresNorth: number) => ({
  lat: CAFE.lat + metresNorth / 111_195,
  lng: CAFE.lng,
  accuracy: 10,
  timestamp: null,
  mocked: false,
})

/** Without the picture of the map, which takes most of a busy machine when two browsers draw it. */
const WITH_BLUETOOTH: Changes = { build: { lacks: ['vectorMap'] } }

/** A phone that knows where it is; for its next start. */
const equip = (page: Page, metresNorth: number, more: Changes = {}) =>
  page.addInitScript(
    changes => {
      globalThis.__platformPreset = changes
    },
    { location: { permission: GRANTED, fix: fixAt(metresNorth) }, ...more },
  )
/** As phones report it, again and again: what comes too soon after the last position isn't sent. */
async function standAt(page: Page, metresNorth: number, until: () => Promise<void>): Promise<void> {
  await expect(async () => {
    await page.evaluate(fix => globalThis.__platform.set('location', { fix }), fixAt(metresNorth))
    await until()
  }).toPass()
}

/** The sample's coffee, which Noa opened and Daniel joined, has begun. */
const begin = (server: Server, minutesLeft = 60) => {
  const inMinutes = (minutes: number) => new Date(Date.now() + minutes * 60_000).toISOString()
  return server.door('PATCH /activities/coffee', {
    starts_at: inMinutes(-5),
    expires_at: inMinutes(minutesLeft),
  })
}
const liveMap = (page: Page) => page.getByRole('dialog', { name: 'Your meetup is live' })

/** What the app sends for the map, in order. */
async function sentBy(server: Server, user: string): Promise<string[]> {
  const calls = await server.calls(`?user=${user}`)
  return calls.map(({ path }) => path).filter(path => /^(location|meetup):/.test(path))
}

/** What the one phone sends over Bluetooth, the other hears. */
async function carry(from: Page, to: Page): Promise<void> {
  const uuid = await from.evaluate(
    () => globalThis.__platform.calls.findLast(({ op }) => op === 'advertise')?.args[0],
  )
  await to.evaluate(
    serviceUuid =>
      globalThis.__platform.emit('bluetooth', 'advert', { serviceUuids: [serviceUuid], rssi: -60 }),
    uuid,
  )
}

test('two people on their way see each other, arrive, find each other, and are alone again', async ({
  page: host,
  openAs,
  openBeside,
  server,
}) => {
  test.slow() // a whole evening of two people
  await begin(server)
  await host.clock.install()
  await equip(host, 2000, WITH_BLUETOOTH)
  await openAs('host')
  await expect(liveMap(host)).toBeVisible()
  await expect(liveMap(host).getByText('Waiting for location')).toHaveCount(1) // Daniel's

  const guest = await openBeside('guest', '/legal/terms')
  await equip(guest, 1000, WITH_BLUETOOTH)
  await guest.addInitScript(() => localStorage.setItem('mevra.language', 'he'))
  await guest.goto('/')
  const guestMap = guest.getByRole('dialog', { name: he.liveMap.title })
  await expect(guest.getByRole('tab', { name: he.tabs.nearby })).toBeVisible()
  await expect(guestMap.getByText('Noa').first()).toBeVisible()
  await expect(liveMap(host).getByText('1.3 km by car · ~3 min')).toBeVisible()

  await standAt(guest, 0, () =>
    expect(liveMap(host).getByLabel('Daniel, Arrived')).toBeVisible({ timeout: 1000 }),
  )

  await liveMap(host).getByRole('button', { name: 'Confirm the meetup with Bluetooth' }).click()
  await guestMap.getByRole('button', { name: /Bluetooth/ }).click()
  await expect(async () => {
    await carry(host, guest)
    await carry(guest, host)
    await expect(liveMap(host).getByText('You found each other! Enjoy')).toBeVisible({ timeout: 1000 })
  }).toPass()
  await expect(guestMap.getByText(he.meetMap.metPair)).toBeVisible()

  await host.getByRole('button', { name: 'Close the map' }).click()
  await expect(liveMap(host)).toBeHidden()
  const before = await sentBy(server, 'host')
  expect(new Set(before)).toEqual(new Set(['location:snapshot', 'location:update', 'meetup:ble']))
  const looks = async () => (await server.calls('?user=host&path=/activities/me')).length
  const lookedBefore = await looks()
  await standAt(host, 50, async () => {
    await host.clock.fastForward(61_000) // with all that is due in a minute
    expect(await looks()).toBeGreaterThan(lookedBefore)
  })
  expect(await sentBy(server, 'host')).toEqual(before)
  await expect(liveMap(host)).toBeHidden()
})

const ENDS: [string, (server: Server) => Promise<unknown>][] = [
  [
    'the host cancels it',
    async server => {
      const { token } = await server.signIn('host')
      await server.call(`DELETE /intents/${server.ids.coffee}`, undefined, token)
    },
  ],
  [
    'the host removes the user',
    async server => {
      const { token } = await server.signIn('host')
      await server.call(`DELETE /intents/${server.ids.coffee}/members/${server.ids.guest}`, undefined, token)
    },
  ],
  ['its time is over', async () => undefined],
]
for (const [name, end] of ENDS) {
  test(`the map goes with the meetup: ${name}`, async ({ openAs, server }) => {
    await begin(server, name === 'its time is over' ? 1 / 3 : 60)
    const page = await openAs('guest')
    await expect(liveMap(page)).toBeVisible()
    await end(server)
    await expect(liveMap(page)).toBeHidden({ timeout: 30_000 })
    await expect(page.getByRole('tab', { name: 'Nearby' })).toBeVisible()
  })
}

test('a phone that lies about its place says so, and one without Bluetooth offers nothing that needs it', async ({
  page,
  openAs,
  server,
}) => {
  await begin(server)
  await equip(page, 500, { location: { permission: GRANTED, fix: { ...fixAt(500), mocked: true } } })
  await openAs('guest')
  await expect(liveMap(page)).toBeVisible()
  await expect(liveMap(page).getByRole('alert')).toContainText('Your phone reports a simulated location')
  await expect(liveMap(page).getByRole('button', { name: /Bluetooth/ })).toHaveCount(0)
  const faces = liveMap(page).getByRole('img', { name: 'You' }) // above the map, and on it
  await expect(faces.getByText('D', { exact: true })).toHaveCount(2)
  await standAt(page, 400, () => expect(liveMap(page).getByRole('alert')).toBeHidden({ timeout: 1000 }))
})

test('a locked app opens no map and shares nothing until its owner is there', async ({
  page,
  openAs,
  server,
}) => {
  await begin(server)
  await equip(page, 500, { localAuth: { answers: ['user_cancel'] } })
  await page.addInitScript(() => {
    const lock = JSON.stringify({ enabled: true, lockAfterSeconds: 0 })
    localStorage.setItem('insecure-dev-only:mevra.appLock', lock)
  })
  await openAs('guest')
  await expect(page.getByText('Mevrando is locked')).toBeVisible()
  await expect.poll(() => server.calls('?user=guest&path=/activities/me')).not.toEqual([])
  expect(await sentBy(server, 'guest')).toEqual([])
  await page.getByRole('button', { name: 'Unlock' }).click()
  await expect(liveMap(page)).toBeVisible()
  const places = async () =>
    (await server.calls('?user=guest&path=location:update')).map(({ body }) => (body as Point).lat)
  await expect.poll(places).toEqual([fixAt(500).lat])

  await page.evaluate(() => {
    __platform.set('localAuth', { answers: ['user_cancel'] })
    __platform.set('appState', { state: 'background' })
  })
  await page.evaluate(() => __platform.set('appState', { state: 'active' }))
  await expect(page.getByText('Mevrando is locked').last()).toBeVisible()
  for (const metres of [400, 300]) {
    await page.evaluate(fix => __platform.set('location', { fix }), fixAt(metres))
  }
  await page.getByRole('button', { name: 'Unlock' }).last().click()
  await expect.poll(places).toEqual([500, 300].map(metres => fixAt(metres).lat))
})

test.describe('a phone that has not been allowed to know its place', () => {
  const UNASKED = { granted: false, canAskAgain: true, answer: true }
  const shared = async (server: Server) => (await server.calls('?user=guest&path=location:update')).length

  test.describe('and asks for it', () => {
    test.use({ askPermissions: ['location'] })

    test('the map waits for the answer, and then shares', async ({ page, openAs, server }) => {
      await begin(server)
      await equip(page, 500, { ...WITH_BLUETOOTH, location: { permission: UNASKED, fix: fixAt(500) } })
      const look = page.waitForResponse(/\/activities\/me$/)
      await openAs('guest')
      const question = page.getByRole('dialog', { name: 'Find activities near you' })
      await expect(question).toBeVisible()
      await look
      await expect(liveMap(page)).toBeHidden()
      await question.getByRole('button', { name: 'Allow' }).click()
      await expect(liveMap(page)).toBeVisible()
      await expect.poll(() => shared(server)).toBe(1)
    })
  })

  test('an open map shares as soon as it is allowed: when the user opens it, or in the settings', async ({
    page,
    openAs,
    server,
  }) => {
    await begin(server)
    const permission = { ...UNASKED, answer: false }
    await equip(page, 500, { ...WITH_BLUETOOTH, location: { permission, fix: fixAt(500) } })
    await openAs('guest', '/activities')
    const turnOn = liveMap(page).getByRole('button', { name: 'Turn on location' })
    await expect(turnOn).toBeVisible()
    await leaveAndReturn(page, () =>
      page.evaluate(granted => __platform.set('location', { permission: granted }), GRANTED),
    )
    await expect(turnOn).toBeHidden()
    await expect.poll(() => shared(server)).toBe(1)

    await page.getByRole('button', { name: 'Close the map' }).click()
    await page.evaluate(unasked => __platform.set('location', { permission: unasked }), UNASKED)
    await page.getByRole('button', { name: 'Open the live map', exact: true }).click()
    await expect(liveMap(page).getByText('My location:')).toBeVisible()
    await expect.poll(() => shared(server)).toBe(2)
  })
})

test('the map waits for whoever is writing', async ({ page, openAs, server }) => {
  await equip(page, 500, WITH_BLUETOOTH)
  await openAs('guest', '/friends')
  await page.getByRole('button', { name: /Coffee/ }).click()
  const field = page.getByLabel('Write a message…')
  await field.press('O')
  await begin(server)
  const look = page.waitForResponse(/\/activities\/me$/)
  await leaveAndReturn(page)
  await look
  await page.keyboard.type('n my way', { delay: 200 }) // into whatever has the focus by then
  await expect(field).toHaveValue('On my way')
  await page.goBack()
  await expect(liveMap(page)).toBeVisible()
})

test('when the host moves the meetup, the way leads to the new place', async ({ page, openAs, server }) => {
  await begin(server)
  await equip(page, 1000, WITH_BLUETOOTH)
  await openAs('guest')
  await expect(liveMap(page).getByText('1.3 km by car · ~3 min')).toBeVisible()
  const { token } = await server.signIn('host')
  const destination = { name: 'Lake Park', lat: fixAt(3000).lat, lng: CAFE.lng }
  await server.call(`PATCH /intents/${server.ids.coffee}`, { destination }, token)
  await expect(liveMap(page).getByText('Destination: Lake Park')).toBeVisible()
  await expect(liveMap(page).getByText('2.6 km by car · ~5 min')).toBeVisible()
})

test('after leaving and being let in again the live map opens at once', async ({ page, openAs, server }) => {
  await begin(server)
  await equip(page, 500, WITH_BLUETOOTH)
  await openAs('guest', '/activities')
  await page.getByRole('button', { name: 'Close the map' }).click()
  await page.getByRole('button', { name: 'Cancel registration / leave' }).click()
  await page.getByRole('button', { name: 'Yes, leave' }).click(onceRead)
  await expect(page.getByText('You left the meetup')).toBeVisible()
  await page.getByRole('tab', { name: 'Activities' }).click() // before that has been read

  const coffee = server.ids.coffee!
  const { token } = await server.signIn('guest')
  await server.call(`POST /intents/${coffee}/join`, {}, token)
  await answer(server, 'host', coffee, 'accept')
  await page.getByRole('button', { name: 'Open the live map', exact: true }).click()
  await expect(liveMap(page)).toBeVisible()
})

test('a map that the user has opened and closed does not come back by itself', async ({
  page,
  openAs,
  server,
}) => {
  await page.clock.install()
  await equip(page, 500, WITH_BLUETOOTH)
  await openAs('guest')
  await expect.poll(() => server.calls('?user=guest&path=/activities/me')).not.toEqual([])
  await begin(server)
  await page.getByRole('tab', { name: 'Activities' }).click()
  await page.getByRole('button', { name: 'Open the live map', exact: true }).click()
  await expect(liveMap(page)).toBeVisible()
  await page.getByRole('button', { name: 'Close the map' }).click()
  await expect(liveMap(page)).toBeHidden()
  for (const _ of ['a look that would open it', 'and one that comes after']) {
    const look = page.waitForResponse(/\/activities\/me$/)
    await page.clock.fastForward(61_000)
    await look
  }
  await expect(liveMap(page)).toBeHidden()
})

test('whoever had scrolled on finds the way back to a map that they have closed', async ({
  openAs,
  server,
}) => {
  const page = await openAs('guest')
  const lastCard = page.getByRole('button', { name: 'Ask to join' }).last()
  await lastCard.dispatchEvent('touchstart')
  await lastCard.scrollIntoViewIfNeeded()
  await expect(page.getByRole('heading', { name: 'Happening near you' })).not.toBeInViewport()
  await leaveAndReturn(page, () => begin(server))
  await page.getByRole('button', { name: 'Close the map' }).click()
  await expect(page.getByText('Open the live map →')).toBeInViewport()
})

test('a phone whose clock is ahead finds the way to the map once the server has begun', async ({
  page,
  openAs,
  server,
}) => {
  const begins = Date.now() + 10_000
  await server.door('PATCH /activities/coffee', { starts_at: new Date(begins).toISOString() })
  await page.clock.install({ time: begins + 2000 })
  await openAs('guest', '/activities')
  await expect(page.getByText('Happening now')).toBeVisible()
  const toMap = page.getByRole('button', { name: 'Open the live map', exact: true })
  await expect(toMap).toBeHidden()
  await expect(toMap).toBeVisible()
})

test('who is reported leaves the live meetup, and the reporter still reads whom to call', async ({
  page,
  openAs,
  server,
}) => {
  await begin(server)
  await equip(page, 500, WITH_BLUETOOTH)
  await openAs('host', '/activities')
  await page.getByRole('button', { name: 'Close the map' }).click()
  const card = page.getByRole('button', { name: "Daniel's card" })
  await card.click()
  await page.getByRole('button', { name: 'Block or report' }).click()
  await page.getByRole('radio', { name: 'Harassment or abusive behavior' }).click()
  await page.getByRole('button', { name: 'Submit' }).click()
  await expect(card).toHaveCount(0)
  await expect(page.getByText(/^They were removed from the meetup.*call the police/)).toBeVisible()
  await page.getByRole('button', { name: 'Done' }).click()
  await expect(page.getByRole('dialog')).toHaveCount(0)
})

test('news reaches whoever looks at the map, and what it leads to does not open below', async ({
  page,
  openAs,
  server,
}) => {
  test.slow() // twice into the map and out of it
  await begin(server)
  await equip(page, 500, WITH_BLUETOOTH)
  await openAs('guest')
  await expect(liveMap(page)).toBeVisible({ timeout: 30_000 })
  const banner = liveMap(page).getByRole('button', { name: /Where are you/ })
  const say = (message_id: string) =>
    server.door('POST /events', {
      to: 'guest',
      event: 'chat:notify',
      payload: { room_id: server.ids.coffee, message_id, sender_name: 'Noa', body: 'Where are you?' },
    })
  await expect(async () => {
    await say(String(Date.now()))
    await expect(banner).toBeVisible({ timeout: 1000 })
  }).toPass()
  await banner.click()
  await expect(page).toHaveURL(`/chat/${server.ids.coffee}`)
  await expect(liveMap(page)).toBeHidden()

  await page.goBack()
  await page.getByRole('tab', { name: 'Activities' }).click()
  const open = page.getByRole('button', { name: 'Open the live map', exact: true })
  await open.click()
  await expect(liveMap(page)).toBeVisible()
  void page.goBack().catch(() => undefined) // closes it, and so goes nowhere
  await expect(liveMap(page)).toBeHidden()
  await expect(page).toHaveURL('/activities')
  await open.click()
  await expect(liveMap(page)).toBeVisible()
  await page.evaluate(() =>
    __platform.emit('notifications', 'tap', { id: 'tap', data: { type: 'friend:request' } }),
  )
  await expect(page).toHaveURL('/friends')
  await expect(liveMap(page)).toBeHidden()
})
