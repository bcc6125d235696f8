import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { type AddressInfo, createServer } from 'node:net'
import { join } from 'node:path'
import type { Page } from '@playwright/test'
import { expoEnv, root } from '../scripts/run.ts'
import { en } from '../src/i18n/locales/en.ts'
import { OPEN_ROUTES, type Route, SIGNED_IN_ROUTES } from '../src/shell/routes.ts'
import { oneLine } from '../src/ui/oneLine.ts'
import { signInAs } from './signingIn.ts'
import { test as base, expect, type Server } from './test.ts'

const TABS = {
  '/': 'Nearby',
  '/create': 'I want to…',
  '/activities': 'Activities',
  '/friends': 'Chats',
  '/buddies': 'Friends',
}
const ONBOARDING = [
  '/sign-in',
  '/verify',
  '/mfa',
  '/profile-setup',
  '/contacts-setup',
  '/activities-setup',
  '/topics-setup',
]

async function freePort(): Promise<number> {
  const server = createServer().listen(0)
  await once(server, 'listening')
  const { port } = server.address() as AddressInfo
  server.close()
  return port
}

const test = base.extend<{ development: string }>({
  /** The address of what `npm start` opens. */
  // biome-ignore lint/correctness/noEmptyPattern: the test tool reads the names from the pattern
  development: async ({}, use) => {
    const port = await freePort()
    const started = spawn(process.execPath, [join(root, 'scripts/start.ts'), '--port', String(port)], {
      env: { ...process.env, ...expoEnv, BROWSER: 'none' },
      stdio: 'ignore',
    })
    const ended = once(started, 'exit')
    await use(`http://localhost:${port}`)
    started.kill()
    await ended
  },
})

const pathOf = ({ name }: Route) => `/${name.replace(/\/index$/, '').replace(/\[\w+\]/, '1')}`
const titled = (routes: Route[]) =>
  routes
    .filter(({ name, title }) => title && !name.startsWith('+'))
    .map(route => {
      const text = route.title!.split('.').reduce((tree: object, key) => Object(tree)[key], en)
      return [pathOf(route), oneLine(String(text))] as const
    })

/** Like a link that reaches the running app, which is much faster than a start for each. */
async function follow(page: Page, path: string): Promise<void> {
  await page.evaluate(to => {
    history.pushState(null, '', to)
    dispatchEvent(new PopStateEvent('popstate'))
  }, path)
}

const heading = (page: Page, name: string) => page.getByRole('heading', { name, exact: true }).first()

/** Where a user may not go, the app corrects the address that the link has put there. */
async function leadsHome(page: Page, path: string, home: string): Promise<void> {
  await follow(page, path)
  await expect(page, path).toHaveURL('/')
  await expect(heading(page, home), path).toBeVisible()
}

test('signed in, every path but those for signing in opens its screen', async ({ openAs }) => {
  const page = await openAs('guest')
  await expect(heading(page, 'Nearby')).toBeVisible()
  const screens = [...Object.entries(TABS), ...titled([...SIGNED_IN_ROUTES, ...OPEN_ROUTES])]
  for (const [path, title] of screens) {
    await follow(page, path)
    await expect(heading(page, title), path).toBeVisible()
    await expect(page.getByRole('heading', { level: 1 }), path).toHaveCount(1)
    expect(new URL(page.url()).pathname).toBe(path)
  }
  await follow(page, '/check-in')
  await expect(page.getByText('What are you into this week?')).toBeVisible()
  for (const path of ONBOARDING) await leadsHome(page, path, 'Nearby')
})

test('a screen that is opened by its address has a way to the start', async ({ page, openAs }) => {
  await page.goto('/legal/terms')
  await page.getByRole('button', { name: 'Back' }).click()
  await expect(page.getByRole('button', { name: 'Get started' })).toBeVisible()
  await openAs('guest', '/settings')
  await page.getByRole('button', { name: 'About the app' }).click()
  await page.getByRole('link', { name: 'Back' }).click()
  await expect(heading(page, 'Settings')).toBeVisible()
  await page.getByRole('button', { name: 'About the app' }).click()
  await page.waitForURL('**/settings/about')
  await page.reload()
  await page.getByRole('button', { name: 'Back' }).click()
  await expect(heading(page, 'Settings')).toBeVisible()
  await page.getByRole('button', { name: 'Back' }).click()
  await expect(page.getByRole('tab', { name: 'Nearby', selected: true })).toBeVisible()
})

test('what gets the focus stands above the tab bar', async ({ openAs }) => {
  const page = await openAs('guest', '/create')
  await page.getByRole('radio').first().focus()
  const bar = (await page.getByRole('tab', { name: 'Nearby' }).boundingBox())!
  const focused = page.locator(':focus')
  const places: number[] = []
  while ((await focused.getAttribute('href')) !== '/') {
    const { y, height } = (await focused.boundingBox())!
    places.push(y + height)
    await page.keyboard.press('Tab')
  }
  expect(places.length).toBeGreaterThan(10)
  expect(Math.max(...places)).toBeLessThan(bar.y)
})

test('signed out, a path of the signed-in app shows the welcome screen; the open ones open', async ({
  page,
}) => {
  await page.goto('/settings/two-step')
  await expect(page.getByRole('heading', { level: 1 })).toHaveText('Welcome to Mevrando')
  const closed = [...Object.keys(TABS), ...SIGNED_IN_ROUTES.map(pathOf)]
  for (const path of closed) await leadsHome(page, path, 'Welcome to Mevrando')
  for (const [path, title] of titled(OPEN_ROUTES)) {
    await follow(page, path)
    await expect(heading(page, title), path).toBeVisible()
  }
  for (const path of ONBOARDING) {
    await follow(page, path)
    await expect(page, path).toHaveURL('/sign-in') // each of them needs what the one before has learned
  }
})

for (const user of ['nobody', 'guest']) {
  test(`a path that leads nowhere says so, and the way home works: ${user}`, async ({ page, openAs }) => {
    if (user === 'nobody') await page.goto('/no/such/page')
    else await openAs(user, '/no/such/page')
    await expect(heading(page, 'Page not found')).toBeVisible()
    await page.getByRole('button', { name: 'Go home' }).click()
    await expect(heading(page, user === 'nobody' ? 'Welcome to Mevrando' : 'Nearby')).toBeVisible()
  })
}

test('the app starts when nothing that it loads can be read', async ({ page }) => {
  await page.route(/\.(ttf|woff2?)(\?|$)/, route => route.abort())
  await page.addInitScript(() => {
    Object.defineProperty(navigator, 'languages', { value: ['C'] })
    const read = Storage.prototype.getItem
    Storage.prototype.getItem = function getItem(key) {
      if (key.includes('mevra.')) throw new Error('unreadable')
      return read.call(this, key)
    }
  })
  await page.goto('/')
  await expect(heading(page, 'Welcome to Mevrando')).toBeVisible()
})

test('a start reads what the operators tell once', async ({ openAs, server }) => {
  await openAs('guest')
  const reads = async (path: string) => (await server.calls(`?path=${path}`)).length
  await expect.poll(() => reads('/join-requests')).toBeGreaterThan(0) // the connection is there
  await expect.poll(() => reads('/broadcasts/active')).toBeGreaterThan(0)
  expect(await reads('/broadcasts/active')).toBe(1)
})

test('what stands above the list is there with it, and pushes nothing down later', async ({
  page,
  openAs,
  server,
}) => {
  await server.door('POST /seed', {
    wishes: [{ user: 'guest', activity_type: 'beer' }],
    activities: [{ key: 'walk', host: 'host', start_minutes: -120, members: ['guest'] }],
  })
  await server.fault({ on: 'GET /intents/nearby', delay_ms: 1000 })
  await page.addInitScript(() => {
    const seen = new MutationObserver(() => {
      const text = document.body?.textContent ?? ''
      if (!text.includes('Happening near you')) return
      seen.disconnect()
      document.title = text
    })
    seen.observe(document, { childList: true, subtree: true })
  })
  await openAs('guest')
  await expect(heading(page, 'Happening near you')).toBeVisible()
  const first = await page.title()
  expect(first).toContain('Looking for Beer')
  expect(first).toContain('How was the')
})

test.describe('on a new phone', () => {
  test.use({ askPermissions: ['location'] })

  test('a link to a screen that needs the position explains why before the system asks', async ({
    openAs,
  }) => {
    const page = await openAs('guest', '/create')
    await expect(page.getByRole('dialog', { name: 'Find activities near you' })).toBeVisible()
  })
})

test.describe('who has not been asked for notifications', () => {
  test.use({ askPermissions: ['notifications'] })

  test('sees an invited activity first, and no question flash up on the way', async ({
    page,
    openAs,
    server,
  }) => {
    await server.fault({ on: 'POST /activity-qr/scan', delay_ms: 500 })
    await page.addInitScript(() => {
      const seen = new MutationObserver(() => {
        if (document.body?.textContent.includes("Don't miss a thing")) sessionStorage.setItem('asked', 'yes')
      })
      seen.observe(document, { childList: true, subtree: true })
    })
    await openAs('guest', `/a/${await server.shareCode('hike')}`)
    await expect(heading(page, 'Hike')).toBeVisible()
    expect(await page.evaluate(() => sessionStorage.getItem('asked'))).toBeNull()
  })
})

const cancelled = (server: Server, intent_id: string) => {
  const ended_at = new Date().toISOString()
  const payload = { room_id: intent_id, intent_id, reason: 'cancelled', ended_by: null, ended_at }
  return server.door('POST /events', { to: 'guest', event: 'meetup:ended', payload })
}
/** How often the app has read its lists anew: it does so with each such news. */
const reloads = async (server: Server) => (await server.calls('?path=/join-requests')).length

test('a cancelled meetup leads to the first tab, from another tab and from a screen above', async ({
  openAs,
  server,
}) => {
  const page = await openAs('guest')
  await page.getByRole('tab', { name: 'Chats' }).click()
  await expect(page).toHaveURL('/friends')
  await expect(async () => {
    await cancelled(server, 'first') // lost until the app is connected
    await expect(page).toHaveURL('/', { timeout: 500 })
  }).toPass()

  const menu = page.getByRole('button', { name: 'Menu and profile' })
  await expect(menu).toHaveCount(1) // the other tab has slid away
  await menu.click()
  await page.getByRole('menuitem', { name: 'Settings' }).click()
  await expect(page).toHaveURL('/settings')
  await cancelled(server, 'second')
  await expect(page).toHaveURL('/')
  await expect(page.getByRole('tab', { name: 'Nearby' })).toHaveCount(1) // and not a second set of tabs

  await menu.click()
  await page.getByRole('menuitem', { name: 'Profile' }).click()
  await page.getByRole('button', { name: 'Edit profile' }).click()
  const name = page.getByLabel('Display name')
  await name.fill('Danny')
  const before = await reloads(server)
  await cancelled(server, 'third')
  await expect.poll(() => reloads(server)).toBeGreaterThan(before) // the app has heard of it
  await expect(name).toHaveValue('Danny')
  await page.goBack()
  await expect(page).toHaveURL('/')
})

test('a cancelled meetup takes nobody out of a window, nor on the way to the next one', async ({
  openAs,
  server,
}) => {
  const page = await openAs('guest', '/buddies')
  await page.getByRole('button', { name: 'More options for Noa' }).click()
  const report = page.getByRole('button', { name: 'Report user' })
  await expect(report).toBeVisible()
  await expect(async () => {
    const before = await reloads(server)
    await cancelled(server, 'hike')
    await expect.poll(() => reloads(server), { timeout: 1000 }).toBeGreaterThan(before)
  }).toPass()
  await report.click()
  const window = page.getByRole('dialog')
  await window.getByRole('radio', { name: 'Other policy violation' }).click()
  await expect(page).toHaveURL('/buddies')
  await window.getByRole('button', { name: 'Cancel' }).click()
  await expect(page).toHaveURL('/')
  await expect(page.getByText('The meetup was cancelled')).toBeVisible()
})

test('a cancelled meetup takes nobody out of a search, and is told after it', async ({ openAs, server }) => {
  const page = await openAs('guest', '/buddies')
  const search = page.getByLabel('Search friends')
  await search.fill('No')
  await expect(async () => {
    const before = await reloads(server)
    await cancelled(server, 'hike')
    await expect.poll(() => reloads(server), { timeout: 1000 }).toBeGreaterThan(before)
  }).toPass()
  await search.pressSequentially('a')
  await expect(search).toHaveValue('Noa')
  await page.getByRole('button', { name: /^Noa/ }).first().click()
  await expect(page).toHaveURL(/\/chat\//)
  await page.getByRole('link', { name: 'Back' }).click()
  await expect(page).toHaveURL('/')
  await expect(page.getByText('The meetup was cancelled')).toBeVisible()
})

test.describe('on a narrow phone, with texts of double size', () => {
  test.use({ viewport: { width: 320, height: 640 } })

  test('the titles of the tabs are large, and stand beside the buttons', async ({ page, openAs }) => {
    await page.setViewportSize({ width: 360, height: 640 })
    await page.addInitScript(() => localStorage.setItem('mevra.a11y', '{"textScale":2}'))
    await openAs('guest')
    for (const name of Object.values(TABS)) {
      await page.getByRole('tab', { name }).click()
      await expect(heading(page, name)).toBeVisible()
      const button = page.getByRole('button', { name: 'Scan a QR code' })
      await expect(button).toHaveCount(1) // the other tab has slid away
      const { x, width } = (await button.boundingBox())!
      const title = (await heading(page, name).boundingBox())!
      expect(title.x, name).toBeGreaterThan(x + width)
      expect(title.height, name).toBeGreaterThan(40) // not the size of the others' half
    }
  })

  test('the tab bar has its titles in one size, and none is cut', async ({ openAs }) => {
    const page = await openAs('guest')
    await expect(page.getByRole('tab')).toHaveCount(5)
    const titles = await page.getByRole('tab').evaluateAll(tabs =>
      tabs.map(tab => {
        const text = [...tab.querySelectorAll('[dir=auto]')].at(-1)! // a badge comes before it
        return { size: getComputedStyle(text).fontSize, cut: text.scrollWidth > text.clientWidth }
      }),
    )
    expect(new Set(titles.map(({ size }) => size)).size).toBe(1)
    expect(titles.map(({ cut }) => cut)).not.toContain(true)
  })
})

test('in development nothing is said about any screen, which would stand over the tabs', async ({
  page,
  development,
}) => {
  test.setTimeout(180_000) // each screen is built when it is first opened
  const complaints = new Set<string>()
  page.on('console', message => {
    const isOther = /^(\[|Failed to load resource)/.test(message.text()) // our log, and what some paths don't lead to
    if (['error', 'warning'].includes(message.type()) && !isOther) complaints.add(message.text())
  })
  await page.route('https://**', route => route.abort()) // maps, where there is a network
  await expect(async () => void (await page.goto(development))).toPass()
  await page.getByRole('button', { name: 'Get started' }).click({ timeout: 60_000 })
  await signInAs(page, 'guest')
  for (const [path, title] of [...Object.entries(TABS), ...titled([...SIGNED_IN_ROUTES, ...OPEN_ROUTES])]) {
    await follow(page, path)
    await expect(heading(page, title), path).toBeVisible({ timeout: 60_000 })
  }
  expect([...complaints]).toEqual([])
})
