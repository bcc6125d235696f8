import type { Locator, Page, WebSocketRoute } from '@playwright/test'
import { expect, leaveAndReturn, type Server, sleepAndWake, test } from './test.ts'

test.setTimeout(120_000) // each goes away three times

interface Shown {
  path: string
  /** Before anything has happened. */
  first(page: Page): Locator
  /** What happens while the app is away, told to nobody. `n` counts the times. */
  missed(server: Server, n: number): Promise<unknown>
  /** The present. */
  now(page: Page, n: number): Locator
}

const as = async (server: Server, user: string, call: string, body?: object) =>
  server.call(call, body, (await server.signIn(user)).token)
const nth = (n: number) => ['Ada', 'Ben', 'Cleo', 'Dov'][n]!
const tea = (n: number, host: string) => ({
  key: nth(n),
  host,
  start_minutes: 60 * (3 - n), // the first tab shows the next three
  draft: { activity_type: 'custom' as const, custom_title: `Tea with ${nth(n)}` },
})

/** Everything that shows something of the server's. */
const SCREENS: Record<string, Shown> = {
  Nearby: {
    path: '/',
    first: page => page.getByText('Games').first(),
    missed: (server, n) => server.door('POST /seed', { activities: [tea(n, 'stranger')] }),
    now: (page, n) => page.getByText(`Tea with ${nth(n)}`).first(),
  },
  Activities: {
    path: '/activities',
    first: page => page.getByRole('heading', { name: 'Hike' }),
    missed: (server, n) => server.door('POST /seed', { activities: [tea(n, 'host')] }),
    now: (page, n) => page.getByRole('heading', { name: `Tea with ${nth(n)}` }),
  },
  Chats: {
    path: '/friends',
    first: page => page.getByText('Active chats'),
    missed: (server, n) =>
      server.door('POST /seed', {
        chats: [{ room: ['host', 'guest'], messages: [{ from: 'guest', body: nth(n), minutes_ago: 0 }] }],
      }),
    now: (page, n) => page.getByTestId('chats').getByRole('button', { name: new RegExp(nth(n)) }),
  },
  Friends: {
    path: '/buddies',
    first: page => page.getByRole('button', { name: /^Daniel, / }),
    missed: (server, n) =>
      server.door('POST /seed', { users: [{ key: nth(n) }], friend_requests: [[nth(n), 'host']] }),
    now: (page, n) => page.getByText(`${nth(n)} wants to add you as a friend`),
  },
  'friend groups': {
    path: '/settings/friend-groups',
    first: page => page.getByText('No groups yet'),
    missed: (server, n) =>
      server.door('POST /seed', {
        groups: [{ key: nth(n), owner: 'host', name: nth(n), members: ['guest'] }],
      }),
    now: (page, n) => page.getByText(nth(n)).first(),
  },
  profile: {
    path: '/profile',
    first: page => page.getByText('Noa').first(),
    missed: (server, n) => server.door('PATCH /users/host', { profile: { display_name: nth(n) } }),
    now: (page, n) => page.getByText(nth(n)).first(),
  },
  interests: {
    path: '/settings/activities',
    first: page => page.getByLabel('Add an activity'),
    missed: (server, n) => server.door('PATCH /users/host', { interests: { activity: [nth(n)] } }),
    now: (page, n) => page.getByRole('button', { name: `Remove ${nth(n)}` }),
  },
  'blocked people': {
    path: '/settings/blocked',
    first: page => page.getByText("You haven't blocked anyone."),
    missed: (server, n) =>
      server.door('POST /seed', { users: [{ key: nth(n) }], blocks: [['host', nth(n)]] }),
    now: (page, n) => page.getByText(nth(n)),
  },
  'notification settings': {
    path: '/settings/notifications',
    first: page => page.getByRole('switch', { name: 'Chat messages', checked: true }),
    missed: async (server, n) => {
      const { body } = await as(server, 'host', 'GET /user/notifications')
      return as(server, 'host', 'PUT /user/notifications', { ...body, chat_messages: n % 2 === 1 })
    },
    now: (page, n) => page.getByRole('switch', { name: 'Chat messages', checked: n % 2 === 1 }),
  },
  'privacy settings': {
    path: '/settings/privacy',
    first: page => page.getByRole('switch', { name: 'Read receipts', checked: true }),
    missed: async (server, n) => {
      const { body } = await as(server, 'host', 'GET /user/privacy')
      return as(server, 'host', 'PUT /user/privacy', { ...body, read_receipts: n % 2 === 1 })
    },
    now: (page, n) => page.getByRole('switch', { name: 'Read receipts', checked: n % 2 === 1 }),
  },
  devices: {
    path: '/settings/sessions',
    first: page => page.getByText('This device', { exact: true }),
    missed: server => server.signIn('host'),
    now: (page, n) => page.getByRole('button', { name: /^Sign out: / }).nth(n),
  },
  'two-step verification': {
    path: '/settings/two-step',
    first: page => page.getByRole('button', { name: 'Set up' }),
    missed: (server, n) =>
      server.door('PATCH /users/host', { totp_secret: n % 2 ? null : 'JBSWY3DPEHPK3PXP' }),
    now: (page, n) => page.getByRole('button', { name: n % 2 ? 'Set up' : 'Turn off' }),
  },
  'an activity': {
    path: '/activity/games',
    first: page => page.getByText('Maya'),
    missed: (server, n) => server.door('PATCH /users/stranger', { profile: { display_name: nth(n) } }),
    now: (page, n) => page.getByText(nth(n)),
  },
  'a chat': {
    path: '/chat/coffee',
    first: page => page.getByText('Great, see you there'),
    missed: async (server, n) => {
      await server.door('POST /sockets/close', { user: 'host', lost: true }) // else the server would have told it
      await server.door('POST /seed', {
        chats: [{ room: 'coffee', messages: [{ from: 'guest', body: nth(n), minutes_ago: 0 }] }],
      })
    },
    now: (page, n) => page.getByTestId('messages').getByText(nth(n)),
  },
}

for (const [name, { path, first, missed, now }] of Object.entries(SCREENS)) {
  test(`back again, ${name}: the present is there without a press`, async ({ openAs, server }) => {
    const page = await openAs(
      'host',
      path.replace(/[^/]+$/, key => server.ids[key] ?? key),
    )
    const { pathname } = new URL(page.url())
    await expect(first(page)).toBeVisible()

    await leaveAndReturn(page, () => missed(server, 0))
    await expect(now(page, 0)).toBeVisible()

    await page.context().setOffline(true)
    await server.door('POST /sockets/close', { user: 'host', lost: true })
    await expect(page.getByText('No connection').first()).toBeVisible()
    await missed(server, 1)
    await page.context().setOffline(false)
    await expect(now(page, 1)).toBeVisible({ timeout: 30_000 })

    // opened while the server is away: what stands there instead goes by itself
    await page.goto('about:blank')
    await missed(server, 2)
    await server.door('PATCH /settings', { down: 'cut' })
    await page.goto(pathname)
    await expect(page.getByText("Can't reach the server", { exact: false }).first()).toBeVisible()
    await server.door('PATCH /settings', { down: false })
    await expect(now(page, 2)).toBeVisible({ timeout: 40_000 })
    await expect(page.getByRole('button', { name: 'Try again' })).toBeHidden()
  })
}

/** What is said in the evening, and what must stand there after midnight. */
const DAYS: Record<
  string,
  { path: string; evening: (page: Page) => Locator; morning: (page: Page) => Locator }
> = {
  Activities: {
    path: '/activities',
    evening: page => page.getByText(/^Tomorrow 00:10/),
    morning: page => page.getByText(/^Today 00:10/),
  },
  Nearby: {
    path: '/',
    evening: page => page.getByText('Today', { exact: true }).first(),
    morning: page => page.getByText('Night walk').first(),
  },
  'a chat': {
    path: '/chat/coffee',
    evening: page => page.getByText('Today', { exact: true }),
    morning: page => page.getByText('Yesterday', { exact: true }),
  },
}

for (const [name, { path, evening, morning }] of Object.entries(DAYS)) {
  test(`over midnight, ${name}: the days count from today`, async ({ page, openAs, server, timezoneId }) => {
    const here = new Date(new Date().toLocaleString('en-US', { timeZone: timezoneId }))
    const late = Date.now() + new Date(here).setHours(23, 58, 0, 0) - here.getTime()
    await server.door('POST /clock', { now: new Date(late).toISOString() })
    await page.clock.install({ time: late })
    const custom = (custom_title: string) => ({ activity_type: 'custom' as const, custom_title })
    await server.door('POST /seed', {
      activities: [
        { key: 'tea', host: 'host', start_minutes: 12, members: ['guest'], draft: custom('Late tea') },
        { key: 'walk', host: 'stranger', start_minutes: 20, draft: custom('Night walk') },
      ],
    })
    await openAs('host', path.replace('coffee', server.ids.coffee!))
    await expect(evening(page)).toBeVisible()
    await expect(morning(page)).toBeHidden()
    await server.door('POST /clock', { advance_ms: 180_000 })
    await page.clock.fastForward(180_000)
    await expect(async () => {
      await page.clock.fastForward(1000)
      await expect(morning(page)).toBeVisible({ timeout: 500 })
    }).toPass({ timeout: 15_000 })
  })
}

/** Windows that ask the server something of their own: how to open them, and what they then show. */
const WINDOWS: Record<string, { call: string; open(page: Page): Promise<unknown>; shown: RegExp }> = {
  'the code of an activity': {
    call: 'GET /intents/*/qr',
    open: page => page.getByRole('button', { name: 'Activity QR code' }).click(),
    shown: /^Valid until/,
  },
  'the card of a person': {
    call: 'GET /friends/*/card',
    open: page => page.getByRole('button', { name: /Maya/ }).click(),
    shown: /together/,
  },
}

for (const [name, { call, open, shown }] of Object.entries(WINDOWS)) {
  test(`back again, ${name}: what could not be read is there without a press`, async ({ openAs, server }) => {
    const page = await openAs('host', `/activity/${server.ids.games}`)
    await server.fault({ on: call, reply: { status: 500 } })
    await open(page)
    const window = page.getByRole('dialog')
    await expect(window.getByRole('alert')).toBeVisible()
    await leaveAndReturn(page)
    await expect(window.getByText(shown)).toBeVisible()
    await expect(window.getByRole('alert')).toHaveCount(0)
  })
}

test('back again, the edit screen: whom a new time hits is known without a press, and the choice stays', async ({
  openAs,
  server,
}) => {
  const page = await openAs('host', `/activity-edit/${server.ids.hike}`)
  await server.fault({ on: 'POST /intents/*/reschedule/preview', reply: { status: 500 } })
  await page
    .getByRole('slider')
    .filter({ has: page.getByText('Tomorrow', { exact: true }) })
    .last()
    .press('ArrowRight')
  await expect(page.getByRole('alert')).toBeVisible()
  await leaveAndReturn(page)
  await expect(page.getByText(/^Everyone is free/)).toBeVisible()
  await expect(page.getByRole('button', { name: 'Save changes' })).toBeEnabled()
})

test('what fails while the app is away is told when its owner is back and has unlocked it', async ({
  page,
  openAs,
  server,
}) => {
  await page.clock.install()
  await page.addInitScript(() => {
    localStorage.setItem('insecure-dev-only:mevra.appLock', '{"enabled":true,"lockAfterSeconds":0}')
  })
  await openAs('guest', '/settings/privacy')
  const failure = page.getByText('Something went wrong. Please try again.')
  await server.fault({ on: 'PUT /user/privacy', delay_ms: 1000, reply: { status: 500 } })
  await page.getByRole('switch').first().click()
  await page.evaluate(() => __platform.set('localAuth', { answers: ['user_cancel'] }))
  await leaveAndReturn(page, async () => {
    await expect(failure).toBeAttached()
    await page.clock.fastForward(30_000)
  })
  await expect(page.getByText('Mevrando is locked')).toBeVisible()
  await page.clock.fastForward(30_000)
  await page.getByRole('button', { name: 'Unlock' }).click()
  await expect(page.getByRole('alert').filter({ has: failure })).toBeVisible()
  await page.clock.fastForward(6000)
  await expect(failure).toHaveCount(0)
})

test('where calls get through and no lasting connection, start and comebacks bring who wants to join', async ({
  page,
  openAs,
  server,
}) => {
  const people = ['Ada', 'Ben', 'Cleo']
  await server.door('POST /seed', { users: people.map(key => ({ key })) })
  const ask = (name: string) => as(server, name, `POST /intents/${server.ids.hike}/join`, {})
  await page.routeWebSocket(/socket\.io/, line => line.close())
  for (const name of people) {
    if (name === 'Ada') await ask(name).then(() => openAs('host', '/activities'))
    else await leaveAndReturn(page, () => ask(name))
    await expect(page.getByText(`${name} wants to join`)).toBeVisible()
  }
})

test('who asks to join while the phone sleeps stands there when it wakes', async ({
  page,
  openAs,
  server,
}) => {
  const join = (user: string) => as(server, user, `POST /intents/${server.ids.hike}/join`, {})
  await join('stranger')
  const ends: Pick<WebSocketRoute, 'onMessage' | 'onClose'>[] = []
  await page.routeWebSocket(/socket\.io/, line => void ends.push(line, line.connectToServer()))
  await page.clock.install()
  await openAs('host', '/activities')
  await expect(page.getByText('Maya wants to join')).toBeVisible()
  await sleepAndWake(page, async () => {
    for (const end of ends) {
      end.onMessage(() => undefined) // the server gives the line up, and the phone doesn't hear of it
      end.onClose(() => undefined)
    }
    await join('guest')
  })
  await expect(page.getByText('Daniel wants to join')).toBeVisible()
})

test.describe('after a flight', () => {
  test.use({ timezoneId: undefined }) // else it can't change
  const [HOME, ABROAD] = ['Asia/Jerusalem', 'America/New_York']

  test('the times are of the new place, and the edit screen still has nothing to save', async ({
    page,
    openAs,
    server,
  }) => {
    const phone = await page.context().newCDPSession(page)
    const fly = (timezoneId: string) => phone.send('Emulation.setTimezoneOverride', { timezoneId })
    const { created } = (await as(server, 'host', 'GET /activities/me')).body
    const start = new Date(created.find(({ id }: { id: string }) => id === server.ids.hike).starts_at)
    const timeIn = (timeZone: string) =>
      page
        .getByText(start.toLocaleTimeString('en-GB', { timeZone, hour: '2-digit', minute: '2-digit' }))
        .first()

    for (const path of ['/activities', `/activity-edit/${server.ids.hike}`]) {
      await fly(HOME)
      if (path === '/activities') await openAs('host', path)
      else await page.goto(path)
      await expect(timeIn(HOME)).toBeVisible()
      await leaveAndReturn(page, () => fly(ABROAD))
      await expect(timeIn(ABROAD)).toBeVisible()
    }
    await expect(page.getByRole('button', { name: 'Nothing to save' })).toBeDisabled()
  })

  test('a phone that counts in the old zone starts again, also when it changed in the hand, once no window is open', async ({
    page,
    openAs,
  }) => {
    await page.clock.install()
    await openAs('host', '/activities')
    await expect(page.getByRole('heading', { name: 'Hike' })).toBeVisible()
    await page.evaluate(timeZone => globalThis.__platform.set('locale', { timeZone }), ABROAD)
    await page.clock.fastForward(61_000)
    await page.getByRole('button', { name: 'Menu and profile' }).click()
    const restart = page.waitForEvent('load')
    await leaveAndReturn(page)
    await page.getByRole('switch', { name: 'Focus mode' }).click()
    await expect(page.getByRole('dialog')).toContainText('On: no notifications')
    await page.keyboard.press('Escape')
    await restart
  })
})
